import { relative } from 'node:path';
import type { FullConfig, Reporter, Suite, TestCase, TestResult } from '@playwright/test/reporter';
import { tell } from './progress.ts';

/** Tells how each journey ended, once it isn't tried again. */
export default class JourneysReporter implements Reporter {
  onBegin(_: FullConfig, suite: Suite) {
    tell({ kind: 'total', count: suite.allTests().length });
  }

  onTestEnd(journey: TestCase, { status, retry }: TestResult) {
    if (status === 'skipped' || status === 'interrupted') return;
    const [, project, , ...titles] = journey.titlePath();
    const place = `${relative(process.cwd(), journey.location.file)}:${journey.location.line}`;
    const test = `[${project}] ${place} › ${titles.join(' › ')}`;
    if (status === journey.expectedStatus) {
      tell(retry > 0 ? { kind: 'unsteady', test } : { kind: 'passed' });
    } else if (retry >= journey.retries) {
      tell({ kind: 'failed', test, again: `npx playwright test ${place} --project=${project}` });
    }
  }

  printsToStdio() {
    return false;
  }
}
