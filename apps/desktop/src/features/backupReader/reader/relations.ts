/** Two guesses are related if the text of one contains the other's. Comparing all pairs would be quadratic. */
import {
  extractStructuredCompanies,
  extractStructuredEmployees,
  type GuessedEmployee,
} from "./names.ts";
import { extractStructuredPayrolls, type PayRecord } from "./payRecords.ts";

/** No company's or employee's name is longer. */
const LONGEST_NAME = 50;

interface Trie {
  next: Map<string, Trie>;
  /** The indexes of the texts that end here. */
  ends: number[];
}

const emptyTrie = (): Trie => ({ next: new Map(), ends: [] });

function trieOf(texts: string[]): Trie {
  const root = emptyTrie();
  for (const [index, text] of texts.entries()) {
    if (text.length > LONGEST_NAME) continue;
    let node = root;
    for (const character of text) {
      const child = node.next.get(character) ?? emptyTrie();
      node.next.set(character, child);
      node = child;
    }
    node.ends.push(index);
  }
  return root;
}

/** The indexes of the trie's texts that occur in `text`. */
function occurringIn(text: string, root: Trie): number[] {
  if (root.next.size === 0) return [];
  const reached = new Set<Trie>();
  for (let start = 0; start < text.length; start++) {
    let node = root.next.get(text.charAt(start));
    for (let at = start + 1; node; node = node.next.get(text.charAt(at++))) {
      if (node.ends.length > 0) reached.add(node);
    }
  }
  return [...reached].flatMap(({ ends }) => ends);
}

/** For each owner's id, its related items in their own order. */
function relate<Item>(
  owners: { id: string; name: string }[],
  items: Item[],
  textOf: (item: Item) => string,
): Record<string, Item[]> {
  const texts = items.map((item) => textOf(item));
  const [textTrie, nameTrie] = [trieOf(texts), trieOf(owners.map(({ name }) => name))];
  const related = owners.map(({ name }) => new Set(occurringIn(name, textTrie)));
  for (const [index, text] of texts.entries()) {
    for (const owner of occurringIn(text, nameTrie)) related[owner]?.add(index);
  }
  const itemsAt = (indexes: Set<number> = new Set()) =>
    [...indexes].toSorted((a, b) => a - b).flatMap((index) => items[index] ?? []);
  return Object.fromEntries(owners.map(({ id }, owner) => [id, itemsAt(related[owner])]));
}

export function buildRelationships(
  companies: { id: string; name: string }[],
  employees: GuessedEmployee[],
  records: PayRecord[],
) {
  // Most records are bare numbers, and a name has letters but no digit.
  const worded = records.filter(({ value }) => /[a-z]/iu.test(value) || !/\d/u.test(value));
  const lowerCased = companies.map(({ id, name }) => ({ id, name: name.toLowerCase() }));
  return {
    companyEmployees: relate(lowerCased, employees, ({ name }) => name.toLowerCase()),
    employeePayrolls: relate(employees, worded, ({ value }) => value),
    companyPayrolls: relate(companies, worded, ({ value }) => value),
  };
}

export function buildRelationalData(text: string) {
  const companies = extractStructuredCompanies(text);
  const employees = extractStructuredEmployees(text);
  const payrollRecords = extractStructuredPayrolls(text);
  const relationships = buildRelationships(companies, employees, payrollRecords.all);
  return { companies, employees, payrollRecords, relationships };
}
