/** How a benchmark reports a figure and its limit. `./dev bench` prints each report as a table row. */

export interface Limit {
  /** "at most 12 times" */
  text: string;
  isMet: boolean;
}

export type Report = (what: string, figure: string, limit?: Limit) => void;

export function atMost(ratio: number, most: number): Limit {
  return { text: most === 1 ? "at most as much" : `at most ${most} times`, isMet: ratio <= most };
}

export function underMb(megabytes: number, most: number): Limit {
  // 0 means that the memory couldn't be read.
  return { text: `under ${most} MB`, isMet: megabytes > 0 && megabytes < most };
}

/** Three significant digits for a short time, whole milliseconds for a long one. */
export function inMs(ms: number): string {
  const digits = ms < 100 ? { maximumSignificantDigits: 3 } : { maximumFractionDigits: 0 };
  return `${ms.toLocaleString("en-GB", digits)} ms`;
}

/** The figure and the limit for a time that may be at most `most` times another: "1.2 ms, 13 ms: 10.83 times". */
export function compared(baseMs: number, ms: number, most: number): [string, Limit] {
  const ratio = ms / baseMs;
  return [`${inMs(baseMs)}, ${inMs(ms)}: ${ratio.toFixed(2)} times`, atMost(ratio, most)];
}

/** The figure and the limit for two numbers of database reads that must be equal. */
export function sameReads(few: number, many: number): [string, Limit] {
  return [`${few} reads, ${many} reads`, { text: "the same", isMet: few === many }];
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN;
}
