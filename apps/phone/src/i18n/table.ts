/** A Turkish table has exactly the keys of its English one, so a missing text fails the build. */
export type Translation<English> = {
  readonly [Key in keyof English]: English[Key] extends string ? string : readonly string[];
};
