import type { FullResult, Reporter, TestCase, TestResult } from '@playwright/test/reporter';
import { printError } from '../../tests/support/reporter.ts';

/** Prints what was measured, a line for each bound; a broken one fails the run. */
export default class BenchReporter implements Reporter {
  #broken = 0;

  printsToStdio = () => true;

  onTestEnd({ title }: TestCase, { annotations, errors }: TestResult): void {
    console.log(`\n${title}`);
    for (const { type, description } of annotations) {
      const isBroken = type === 'broken';
      if (isBroken) this.#broken++;
      console.log(`  ${isBroken ? '✗' : '✓'} ${description}`);
    }
    errors.forEach(printError);
  }

  onError = printError;

  onStdOut = (text: string | Buffer): void => void process.stdout.write(text);

  async onEnd({ status }: FullResult): Promise<{ status: FullResult['status'] }> {
    if (status !== 'passed') return { status };
    console.log(this.#broken ? `\nBroken bounds: ${this.#broken}` : '\nEvery bound holds.');
    return { status: this.#broken ? 'failed' : 'passed' };
  }
}
