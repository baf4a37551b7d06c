/** The guide's search: one index over both languages, with typo correction and synonyms. */
import { GUIDE_TAGS, type SectionId, type Tag } from "../catalogue.ts";
import type { Labels } from "../labels.ts";
import type { Topic, TopicContent } from "../topic.ts";
import { distance, has, normalise, stripTags, withoutEndings } from "./words.ts";

export const SHOW_PLANNED_TOPICS = false;

const WEIGHT = { title: 10, tags: 6, summary: 3, body: 1 };
const FIELDS = ["title", "tags", "summary", "body"] as const;
const PHRASE_FACTOR = 3;
const SYNONYM_FACTOR = 0.7;
const SYNONYMS_COUNTED = 3;
const READY_FACTOR = 1.15;
const LEAST_SCORE = 0.9;

type Fields = Record<keyof typeof WEIGHT, string>;

export type Reason = keyof Fields | "synonym" | "spelling";

export interface Expansion {
  words: string[];
  phrase: string;
  /** The corrected words that differ from what was typed. */
  typo: string[];
  synonyms: string[];
}

export interface Found {
  topic: Topic;
  score: number;
  why: Reason[];
}

export interface SearchOptions {
  tag?: Tag;
  cat?: SectionId;
  showPlanned?: boolean;
}

function textOf({ where, before, steps, checksIntro, checks, faq }: TopicContent): string {
  const ofSteps = steps.flatMap(({ title, text, tip = "", branches = [] }) => [
    title,
    text,
    tip,
    ...branches.flatMap((branch) => [branch.title, branch.text]),
  ]);
  const ofFaq = faq.flatMap(({ q, a }) => [q, a]);
  return [...where, ...before, ...ofSteps, checksIntro, ...checks, ...ofFaq]
    .map(stripTags)
    .join(" ");
}

function fields(topic: Topic, { localTopic }: Labels): Fields {
  const both = [localTopic(topic, "en"), localTopic(topic, "tr")];
  const folded = (pick: (content: TopicContent) => string) => normalise(both.map(pick).join(" "));
  return {
    title: folded(({ title }) => title),
    tags: normalise(
      topic.tags.map((tag) => `${GUIDE_TAGS[tag].en} ${GUIDE_TAGS[tag].tr}`).join(" "),
    ),
    summary: folded(({ summary }) => summary),
    body: folded(textOf),
  };
}

function scoreOf(topic: Topic, texts: Fields, query: Expansion): Found {
  const { phrase, words, synonyms, typo } = query;
  const why = new Set<Reason>();
  let score = 0;
  function add(points: number, reason: Reason): void {
    if (points === 0) return;
    score += points;
    why.add(reason);
  }

  for (const field of FIELDS) {
    const [text, weight] = [texts[field], WEIGHT[field]];
    const beginsWord = (word: string) => word.length >= 3 && ` ${text}`.includes(` ${word}`);
    const wordHits = words.filter(
      (word) => has(text, word) || beginsWord(withoutEndings(word)),
    ).length;
    const synonymHits = synonyms.filter((synonym) => has(text, synonym)).length;
    if (phrase.length > 2 && text.includes(phrase)) add(PHRASE_FACTOR * weight, field);
    if (wordHits > 0) add((weight * wordHits) / words.length, field);
    const synonymShare = Math.min(synonymHits, SYNONYMS_COUNTED) / SYNONYMS_COUNTED;
    add(weight * SYNONYM_FACTOR * synonymShare, "synonym");
  }
  if (score > 0 && typo.length > 0) why.add("spelling");
  return { topic, score: topic.status === "ready" ? score * READY_FACTOR : score, why: [...why] };
}

/** Builds the index. The order of `topics` breaks ties between equal scores. */
export function createSearch(topics: Topic[], synonymGroups: string[][], labels: Labels) {
  const INDEX = topics.map((topic) => ({ topic, texts: fields(topic, labels) }));
  const SYN = synonymGroups.map((group) => group.map(normalise));
  const VOCAB = new Set(
    [...INDEX.flatMap(({ texts }) => FIELDS.map((field) => texts[field])), ...SYN.flat()]
      .flatMap((text) => text.split(" "))
      .filter((word) => word.length >= 3),
  );

  function corrected(word: string): string {
    // Most short words have a neighbour with another meaning, such as “cook” and “look”.
    if (word.length < 5 || VOCAB.has(word) || VOCAB.has(withoutEndings(word))) return word;
    const max = word.length >= 7 ? 2 : 1;
    let best = { word, distance: max + 1 };
    for (const known of VOCAB) {
      const found = distance(word, known, max);
      if (found < best.distance) best = { word: known, distance: found };
    }
    return best.word;
  }

  function expandQuery(text: string): Expansion {
    const typed = normalise(text).split(" ");
    const words = typed.map(corrected);
    const phrase = words.join(" ");
    const asked = withoutEndings(phrase);
    const groups = SYN.filter((group) =>
      group.some((synonym) => has(asked, withoutEndings(synonym))),
    );
    return {
      phrase,
      words: words.filter((word) => word.length >= 2),
      typo: words.filter((word, place) => word !== typed[place]),
      synonyms: [...new Set(groups.flat())].filter((synonym) => !phrase.includes(synonym)),
    };
  }

  function visibleTopics(showPlanned = SHOW_PLANNED_TOPICS): Topic[] {
    return topics.filter(({ status }) => showPlanned || status === "ready");
  }

  function searchGuide(
    text: string,
    { tag, cat, showPlanned }: SearchOptions = {},
  ): { list: Found[]; query?: Expansion } {
    const visible = new Set(visibleTopics(showPlanned));
    const pool = INDEX.filter(
      ({ topic }) =>
        visible.has(topic) && (!tag || topic.tags.includes(tag)) && (!cat || topic.cat === cat),
    );
    if (!normalise(text)) {
      return { list: tag || cat ? pool.map(({ topic }) => ({ topic, score: 1, why: [] })) : [] };
    }
    const query = expandQuery(text);
    const list = pool
      .map(({ topic, texts }) => scoreOf(topic, texts, query))
      .filter(({ score }) => score > LEAST_SCORE)
      .toSorted((a, b) => b.score - a.score);
    return { list, query };
  }

  return { expandQuery, visibleTopics, searchGuide };
}
