import { StartError } from './StartError';

/** Something wrong in a file that people edit: the build stops and says where. */
export class SourceError extends StartError {
  constructor(file: string, line: number | null, message: string) {
    super(`${line === null ? file : `${file}:${line}`}: ${message}`);
  }
}
