/**
 * The names in one column: "SMITH, John" or "John Smith". Undefined for longer ones, where only the user knows
 * which words are the surname.
 */
export function splitName(text: string): { firstName: string; lastName: string } | undefined {
  const [lastName, firstName, ...more] = text.split(",").map((part) => part.trim());
  if (lastName && firstName && more.length === 0) return { firstName, lastName };
  const [first, last, ...others] = text.trim().split(/\s+/u);
  const isSimple = first && last && others.length === 0 && !text.includes(",");
  return isSimple ? { firstName: first, lastName: last } : undefined;
}
