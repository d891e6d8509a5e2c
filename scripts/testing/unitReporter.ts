import type { Reporter, TestCase, TestModule } from 'vitest/node';
import { tell } from './progress.ts';

const quote = (text: string) => `'${text.replaceAll("'", `'\\''`)}'`;

const againIn = ({ project, relativeModuleId }: TestModule) =>
  `npx vitest run --project ${quote(project.name)} ${relativeModuleId}`;

/** Tells how each test ended, and which file didn't even load. */
export default class UnitReporter implements Reporter {
  onTestCaseResult(test: TestCase) {
    const { state } = test.result();
    const name = `[${test.project.name}] ${test.module.relativeModuleId} › ${test.fullName}`;
    if (state === 'failed') {
      // The title is taken for a pattern.
      const title = test.fullName.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
      tell({ kind: 'failed', test: name, again: `${againIn(test.module)} -t ${quote(title)}` });
    } else if (state === 'passed') {
      tell(test.diagnostic()?.flaky ? { kind: 'unsteady', test: name } : { kind: 'passed' });
    }
  }

  onTestModuleEnd(module: TestModule) {
    if (module.errors().length === 0) return;
    const test = `[${module.project.name}] ${module.relativeModuleId}`;
    tell({ kind: 'failed', test, again: againIn(module) });
  }
}
