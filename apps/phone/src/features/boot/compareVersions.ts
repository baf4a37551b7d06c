const partsOf = (version: string): number[] => version.split(".").map((part) => Number(part) || 0);

/** -1 if `a` is older. A missing part, or one that is no plain number, counts as 0. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [partsOf(a), partsOf(b)];
  for (let index = 0; index < Math.max(left.length, right.length); index += 1) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0);
    if (difference !== 0) return Math.sign(difference);
  }
  return 0;
}
