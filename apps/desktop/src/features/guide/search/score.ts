/** How well a topic answers a question. */
import type { Topic } from "../topic.ts";
import { type Entry, FIELDS } from "./guideIndex.ts";

const WEIGHT = { title: 10, tags: 6, summary: 3, body: 1 };
const PHRASE_FACTOR = 3;
const HEADING_WEIGHT = 20;
const READY_FACTOR = 1.15;

export type Reason = keyof typeof WEIGHT | "synonym" | "spelling";

export interface Found {
  topic: Topic;
  score: number;
  why: Reason[];
}

/** A typed word. */
export interface Asked {
  /** The roots in the guide that are like this word, and how much. */
  like: Map<string, number>;
  /** The part of the question that this word is, by weight. */
  share: number;
  /** Counts only in a heading that has another word of the question: "not" is Turkish for a note. */
  isCommon: boolean;
}

const likest = ({ like }: Asked, roots: string[]): number =>
  Math.max(0, ...roots.map((root) => like.get(root) ?? 0));

/**
 * The heading that answers each typed word best. A word counts by how much of its heading was typed:
 * "baby" finds "having a baby" before "his wife had a baby".
 */
function answersIn({ headings }: Entry, asked: Asked[], weights: Map<string, number>) {
  const best = asked.map(() => ({ points: 0, source: "body" as Reason }));
  for (const { roots, source } of headings) {
    const found = asked.map((word) => likest(word, roots));
    if (!asked.some(({ isCommon }, place) => !isCommon && found[place])) continue;
    let [typed, whole] = [0, 0];
    for (const root of roots) {
      const weight = weights.get(root) ?? 0;
      whole += weight;
      typed += weight * Math.max(...asked.map(({ like }) => like.get(root) ?? 0));
    }
    for (const [place, likeness] of found.entries()) {
      const points = HEADING_WEIGHT * likeness * (typed / whole) ** 2;
      if (points > (best[place]?.points ?? 0)) best[place] = { points, source };
    }
  }
  return best;
}

export function scoreOf(
  entry: Entry,
  phrase: string,
  asked: Asked[],
  weights: Map<string, number>,
): Found {
  const { topic, texts, roots } = entry;
  const why = new Set<Reason>();
  let score = 0;
  function add(points: number, reason: Reason): void {
    if (points === 0) return;
    score += points;
    why.add(reason);
  }

  for (const [place, field] of FIELDS.entries()) {
    if (phrase.length > 2 && ` ${texts[field]}`.includes(` ${phrase}`))
      add(PHRASE_FACTOR * WEIGHT[field], field);
    for (const word of asked.filter(({ isCommon }) => !isCommon)) {
      const found = [...word.like.keys()].filter((root) => roots[place]?.has(root));
      add(WEIGHT[field] * likest(word, found) * word.share, field);
    }
  }
  const answers = answersIn(entry, asked, weights);
  for (const [place, { share }] of asked.entries()) {
    const { points, source } = answers[place] ?? { points: 0, source: "body" };
    add(points * share, source);
  }
  return { topic, score: topic.status === "ready" ? score * READY_FACTOR : score, why: [...why] };
}
