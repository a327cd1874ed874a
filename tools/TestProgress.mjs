/** A reporter of vitest. It sends the state of the run to `tools/test.mjs`, which started vitest. */
export default class TestProgress {
  progress = { files: 0, filesDone: 0, passed: 0, failed: 0 };

  onTestRunStart(files) {
    this.send({ files: files.length });
  }

  onTestCaseResult(test) {
    const { state } = test.result();
    if (state !== 'skipped') this.send({ [state]: this.progress[state] + 1 });
  }

  onTestModuleEnd() {
    this.send({ filesDone: this.progress.filesDone + 1 });
  }

  send(change) {
    Object.assign(this.progress, change);
    process.send?.(this.progress);
  }
}
