import type { RequestName } from '../../src/proto/Proto';

/** Faults that tests switch on. Each stays on until the test removes it. */
export class Faults {
  /** Milliseconds before each reply. */
  delay = 0;
  /** Requests that the server refuses, with the error number of the reply. */
  readonly refuse = new Map<RequestName, number>();
  /** Requests that get no reply. */
  readonly drop = new Set<RequestName>();
  /** Requests that are answered with random bytes. */
  readonly junk = new Set<RequestName>();
  /** Requests at which the server closes the connection instead of answering. */
  readonly cut = new Set<RequestName>();
  /** Whether new connections are closed at once. */
  closed = false;

  clear(): void {
    this.delay = 0;
    this.refuse.clear();
    this.drop.clear();
    this.junk.clear();
    this.cut.clear();
    this.closed = false;
  }
}
