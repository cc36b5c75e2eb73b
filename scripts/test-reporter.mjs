import { DefaultReporter } from 'vitest/node';

/** Tells how far the tests are, and speaks of single ones only where they fail. */
export default class TestReporter extends DefaultReporter {
  constructor() {
    super({ summary: false });
  }

  printTestModule() {}

  onTestRunStart(specifications) {
    super.onTestRunStart(specifications);
    this.files = specifications.length;
    this.ended = 0;
  }

  onTestModuleEnd(module) {
    super.onTestModuleEnd(module);
    this.ended += 1;
    const tenths = (ended) => Math.floor((10 * ended) / this.files);
    if (tenths(this.ended) > tenths(this.ended - 1))
      this.ctx.logger.log(`${this.ended} of ${this.files} files, the last one ${module.relativeModuleId}`);
  }
}
