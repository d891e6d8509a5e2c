/** How a run of tests tells the checks where it stands, among all else that it prints. */

export type TestNews =
  | { readonly kind: 'total'; readonly count: number }
  | { readonly kind: 'passed' }
  /** Passed only when it was tried again. */
  | { readonly kind: 'unsteady'; readonly test: string }
  | { readonly kind: 'failed'; readonly test: string; readonly again: string };

const MARK = '::test ';

export const tell = (news: TestNews) => console.log(`\n${MARK}${JSON.stringify(news)}`);

export const readNews = (line: string): TestNews | undefined =>
  line.startsWith(MARK) ? (JSON.parse(line.slice(MARK.length)) as TestNews) : undefined;
