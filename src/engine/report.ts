type Reporter = (message: string, error?: unknown) => void;

let reporter: Reporter = (message, error) => {
  if (error === undefined) console.warn(message);
  else console.error(message, error);
};

/** Logs that something is missing or broken. Does not throw, so that the calling feature continues. */
export function report(message: string, error?: unknown): void {
  reporter(message, error);
}

export function setReporter(next: Reporter): Reporter {
  const before = reporter;
  reporter = next;
  return before;
}
