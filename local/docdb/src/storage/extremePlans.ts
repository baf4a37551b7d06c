import { compileFilter, type Filter } from "../query/filter.ts";
import type { SortField } from "../query/sort.ts";
import type { Document } from "../values/value.ts";
import type { Collection } from "./collection.ts";
import { demandsOf } from "./fieldBounds.ts";
import type { Fit } from "./indexFit.ts";
import type { Plan } from "./plan.ts";
import { fieldConditions, joinedPlan, scanPlan, usableFits } from "./planner.ts";
import type { StoredDocument } from "./storedDocument.ts";
import { countUpTo, ENOUGH } from "./trial.ts";

export interface Question {
  filter: Document;
  sort: SortField[];
  /** How many matches are needed, if not all. */
  limit: number;
  /** Whether a plan answers the question from the keys of its index. */
  needsKeysOnly: (plan: Plan) => boolean;
}

type Choice = (plans: readonly Plan[], question: Question) => Plan | undefined;

/**
 * The plan that MongoDB may choose in the worst case; undefined if no index helps.
 *
 * MongoDB lets all plans search in turn, and takes the one that is first to find 101 matches or to end. An index that
 * leads through a company's whole history is that quick if the matches happen to come first in it, such as the newest
 * run's. So every plan may win that gives its first matches before it has read everything.
 */
export function slowestPlan(collection: Collection, question: Question): Plan | undefined {
  return slowestWinner(plansFor(collection, question, slowestWinner), question);
}

/** The plan that reads least. */
export function bestPlan(collection: Collection, question: Question): Plan | undefined {
  return leastReading(plansFor(collection, question, leastReading), question);
}

/** A plan for each usable index, and one that has an index for each branch of an `$or`. */
function plansFor(collection: Collection, question: Question, choose: Choice): Plan[] {
  const { filter, sort } = question;
  const scans = usableFits(collection, filter, sort).map((fit) => scanPlan(fit, filter, sort));
  const others = fieldConditions(filter);
  const branches = demandsOf(filter).alternatives?.map((branch) => {
    const whole = { $and: [...others, branch] };
    // The conditions outside the `$or` can narrow down a branch's index, but not give it one.
    const own = demandsOf(branch).fields;
    const fits = usableFits(collection, whole, sort).filter((fit) =>
      usedFields(fit).some((name) => own.has(name)),
    );
    const plans = fits.map((fit) => scanPlan(fit, whole, sort));
    return choose(plans, { ...question, filter: whole });
  });
  const isIndexed = branches?.every((branch) => branch !== undefined);
  return isIndexed ? [...scans, joinedPlan(branches ?? [], sort)] : scans;
}

function usedFields({ index, equal, range, tested }: Fit): string[] {
  return [...index.fields.slice(0, equal.length + (range ? 1 : 0)), ...tested];
}

const needsNoSort = ({ isSorted }: Plan, { sort }: Question) => isSorted || sort.length === 0;

function slowestWinner(plans: readonly Plan[], question: Question): Plan | undefined {
  const { filter, limit } = question;
  const matches = compileFilter(filter);
  const isPage = limit < ENOUGH;
  if (!isPage && hasMany(plans, matches)) {
    const quick = plans.filter((plan) => needsNoSort(plan, question));
    if (quick.length > 0) return worstOf(quick, question);
  }
  return worstOf(quickest(plans, { ...question, limit: isPage ? limit : Infinity }), question);
}

/** The plans that look at the fewest keys until they have found the matches. */
function quickest(plans: readonly Plan[], question: Question): Plan[] {
  const matches = compileFilter(question.filter);
  const steps = plans.map((plan) => {
    const enough = needsNoSort(plan, question) ? question.limit : Infinity;
    return stepsTo(enough, plan.scanned ?? plan.candidates, matches);
  });
  const least = Math.min(...steps);
  return plans.filter((_plan, i) => steps[i] === least);
}

/** Of plans that are equally fast, MongoDB prefers one that reads no document, and then one that needs no sort. */
function worstOf(plans: readonly Plan[], question: Question): Plan | undefined {
  const covered = plans.find(question.needsKeysOnly);
  if (covered) return covered;
  const inOrder = plans.filter((plan) => needsNoSort(plan, question));
  const equal = inOrder.length > 0 ? inOrder : plans;
  return lowest(equal, ({ candidates }) => -countUpTo(Infinity, candidates));
}

function leastReading(plans: readonly Plan[], question: Question): Plan | undefined {
  return lowest(quickest(plans, question), (plan) =>
    question.needsKeysOnly(plan) ? 0 : countUpTo(Infinity, plan.candidates),
  );
}

/** Every plan leads to all matches, so one of them is enough. */
function hasMany([plan]: readonly Plan[], matches: Filter): boolean {
  let found = 0;
  for (const { content } of plan?.candidates ?? []) {
    if (matches(content) && ++found === ENOUGH) return true;
  }
  return false;
}

/** How many documents are looked at until so many matches are found, or until the end. */
function stepsTo(enough: number, documents: Iterable<StoredDocument>, matches: Filter): number {
  let [steps, found] = [0, 0];
  for (const { content } of documents) {
    steps += 1;
    if (matches(content) && ++found === enough) break;
  }
  return steps;
}

function lowest(plans: readonly Plan[], costOf: (plan: Plan) => number): Plan | undefined {
  const costs = plans.map(costOf);
  return plans[costs.indexOf(Math.min(...costs))];
}
