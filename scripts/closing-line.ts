/*
 * Counts the results of all test modules when a run ends, and prints them as one line.
 */
import type { Reporter, SerializedError, TestModule } from 'vitest/node';

/** Ends a run with one plain line that any build system can read. */
export default class ClosingLine implements Reporter {
  onTestRunEnd(
    modules: ReadonlyArray<TestModule>,
    errorsBeside: ReadonlyArray<SerializedError>,
  ): void {
    let passed = 0;
    let failed = errorsBeside.length;
    let skipped = 0;
    for (const module of modules) {
      // A module's own errors belong to no test. One that failed only through its tests is counted
      // by those, not twice.
      if (module.state() === 'failed' && module.errors().length > 0) failed += 1;
      for (const test of module.children.allTests()) {
        const { state } = test.result();
        if (state === 'passed') passed += 1;
        else if (state === 'failed') failed += 1;
        else skipped += 1;
      }
    }
    console.log(`${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`);
  }
}
