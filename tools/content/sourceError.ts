/** Something wrong in a content file: the build stops and says where. */
export class SourceError extends Error {
  constructor(file: string, line: number | null, message: string) {
    super(`${line === null ? file : `${file}:${line}`}: ${message}`);
  }
}
