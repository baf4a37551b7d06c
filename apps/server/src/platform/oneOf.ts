/** The option that equals the value; undefined for any other value. For choices in a request. */
export function oneOf<const Option>(
  options: readonly Option[],
  value: unknown,
): Option | undefined {
  return options.find((option) => option === value);
}
