type Reporter = (message: string, error?: unknown) => void;

let reporter: Reporter = (message, error) => {
  if (error === undefined) console.warn(message);
  else console.error(message, error);
};

/** One log line for something that is missing or broken; nothing is thrown into a feature. */
export function report(message: string, error?: unknown): void {
  reporter(message, error);
}

export function setReporter(next: Reporter): Reporter {
  const before = reporter;
  reporter = next;
  return before;
}
