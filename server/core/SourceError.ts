import { StartError } from './StartError';

/** An error in a file that people edit. The build stops and prints the file and the line. */
export class SourceError extends StartError {
  constructor(file: string, line: number | null, message: string) {
    super(`${line === null ? file : `${file}:${line}`}: ${message}`);
  }
}
