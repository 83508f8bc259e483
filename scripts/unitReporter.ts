import type { TestCase, TestModule, TestSuite } from 'vitest/node';
import { MinimalReporter } from 'vitest/node';

const errorsOf = (part: TestModule | TestSuite | TestCase) =>
  (part.type === 'test' ? part.result().errors : part.errors()) ?? [];

/** Prints what broke as soon as its file ends, with the command for that file; at the end, only the totals. */
export default class UnitReporter extends MinimalReporter {
  override printTestModule(module: TestModule): void {
    if (module.state() !== 'failed') return;
    for (const part of [module, ...module.children.allSuites(), ...module.children.allTests()]) {
      for (const error of errorsOf(part)) {
        this.error(`\n✗ ${part.type === 'module' ? module.relativeModuleId : part.fullName}`);
        this.ctx.logger.printError(error, { project: module.project });
      }
    }
    this.error(`Try it again: npm run unit -- ${module.relativeModuleId}\n`);
  }

  override reportSummary(...[files, errors]: Parameters<MinimalReporter['reportSummary']>): void {
    if (errors.length) this.ctx.logger.printUnhandledErrors(errors);
    this.reportTestSummary(files, errors, 0);
  }
}
