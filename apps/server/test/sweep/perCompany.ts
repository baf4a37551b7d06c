/** For work that reads every tenant by design: with more companies, it may read no more for each of them. */
import { expect } from "vitest";
import { Companies } from "../../src/records/workforce/companies.ts";
import { queriesDuring, type QueryRead, shownQuery } from "../documentsRead.ts";

type Reads = Readonly<Record<string, QueryRead[]>>;
export type Work = Readonly<Record<string, () => Promise<unknown>>>;

export interface GrownReads {
  /** How many times as many companies there are at the end. */
  growth: number;
  few: Reads;
  many: Reads;
}

async function readsOf(work: Work): Promise<Reads> {
  const reads: Record<string, QueryRead[]> = {};
  for (const [name, run] of Object.entries(work)) {
    reads[name] = await queriesDuring(run);
  }
  return reads;
}

/** What each piece of work reads with few companies and with many. `addCompanies` adds copies of an account. */
export async function readsAsCompaniesGrow(
  work: Work,
  addCompanies: (copies: number) => Promise<void>,
): Promise<GrownReads> {
  const readsWith = async (copies: number) => {
    await addCompanies(copies);
    // The first run may also write, such as notices. Only what the next one reads can be compared.
    await readsOf(work);
    return { reads: await readsOf(work), companies: await Companies.countDocuments() };
  };
  const few = await readsWith(10);
  const many = await readsWith(30);
  const growth = many.companies / few.companies;
  expect(growth).toBeGreaterThan(3);
  return { growth, few: few.reads, many: many.reads };
}

/** The work whose reads have grown more than `allowed` times, each with the query that examined most. */
export function grownBeyond(
  { growth, few, many }: GrownReads,
  allowed: (name: string) => number = () => growth,
): string[] {
  const total = (queries: QueryRead[] = []) =>
    queries.reduce((sum, { docsExamined }) => sum + docsExamined, 0);
  return Object.entries(many).flatMap(([name, queries]) => {
    const [before, after] = [total(few[name]), total(queries)];
    const [worst] = queries.toSorted((a, b) => b.docsExamined - a.docsExamined);
    if (!worst || after <= 1.2 * allowed(name) * before + 20) return [];
    return [`${name} examined ${before}, then ${after}: ${shownQuery(worst)}`];
  });
}
