/*
 * Reports a run on the console as it goes and sums it up at the end. The suite's tests are kept at
 * the start, because their final outcomes are only known once retries are over.
 */
import type { FullConfig, Reporter, Suite, TestCase, TestError, TestResult } from '@playwright/test/reporter';
import { relative } from 'node:path';

export const printError = ({ message, value, snippet }: TestError): void =>
  console.log([message ?? value, snippet].join('\n'));

/** Prints a failure when it happens, with the command for that test, and a dot for each other test. */
export default class TestReporter implements Reporter {
  #tests: TestCase[] = [];

  printsToStdio = () => true;

  onBegin(_: FullConfig, suite: Suite): void {
    this.#tests = suite.allTests();
  }

  onTestEnd({ title, location }: TestCase, { errors, retry }: TestResult): void {
    if (!errors.length) return void process.stdout.write('.');
    // A retry that fails again stays silent, so a test's errors appear once, from its first run.
    if (retry) return;
    console.log(`\n✗ ${title}`);
    errors.forEach(printError);
    const file = relative('', location.file).replaceAll('\\', '/');
    console.log(`Try it again: npm run e2e -- ${file}:${location.line}\n`);
  }

  onError = printError;

  onEnd(): void {
    const those = (outcome: ReturnType<TestCase['outcome']>) =>
      this.#tests.filter((test) => test.outcome() === outcome);
    const flaky = those('flaky');
    console.log();
    for (const { title } of flaky) console.log(`Flaky, passed at another try: ${title}`);
    // A test that failed and then passed counts as passed: 8 expected and 1 flaky print "9
    // passed". Skipped tests are in neither number.
    console.log(`${those('expected').length + flaky.length} passed, ${those('unexpected').length} failed`);
  }
}
