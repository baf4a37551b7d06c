/** The guide's search, with typo correction and synonyms. */
import type { SectionId, Tag } from "../catalogue.ts";
import type { Labels } from "../labels.ts";
import type { Topic } from "../topic.ts";
import { COMMON_WORDS } from "./commonWords.ts";
import { COMMON_WORD_WEIGHT, createIndex } from "./guideIndex.ts";
import { type Asked, type Found, scoreOf } from "./score.ts";
import { distance, has, likeness, normalise, rootOf } from "./words.ts";

export const SHOW_PLANNED_TOPICS = false;

const LEAST_SCORE = 0.9;

export interface Expansion {
  words: string[];
  phrase: string;
  /** The corrected words that differ from what was typed. */
  typo: string[];
  synonyms: string[];
}

export interface SearchOptions {
  tag?: Tag;
  cat?: SectionId;
  showPlanned?: boolean;
}

/** Builds the index. The order of `topics` breaks ties between equal scores. */
export function createSearch(topics: Topic[], synonymGroups: string[][], labels: Labels) {
  const SYN = synonymGroups.map((group) => group.map(normalise));
  const { entries, weights } = createIndex(topics, SYN, labels);
  /** The words that name a topic. In the whole guide, nearly every word has a neighbour. */
  const NAMING = new Set(
    entries
      .flatMap(({ texts, synonyms }) => [texts.title, texts.tags, ...synonyms])
      .flatMap((text) => text.split(" ")),
  );

  function rootsLike(word: string): Map<string, number> {
    const root = rootOf(word);
    const all = [...weights.keys()].map((known) => [known, likeness(root, known)] as const);
    return new Map(all.filter(([, like]) => like > 0));
  }

  /** A word of the guide in any form, or the beginning of a topic's name, as while it is being typed. */
  const isKnown = (word: string): boolean =>
    weights.has(rootOf(word)) ||
    [...NAMING].some((known) => likeness(rootOf(word), rootOf(known)) > 0);

  /** A word that the guide doesn't know stays as it is, unless one slip makes it the name of a topic. */
  function corrected(word: string): string {
    // Most short words have a neighbour with another meaning, such as “cook” and “look”.
    if (word.length < 5 || isKnown(word)) return word;
    const max = word.length >= 10 ? 2 : 1;
    let best = { word, distance: max + 1 };
    for (const known of NAMING) {
      const found = known[0] === word[0] ? distance(word, known, max) : Infinity;
      if (found < best.distance) best = { word: known, distance: found };
    }
    return best.word;
  }

  /** A word of the guide that was typed as two, such as "pay day". */
  function joined(words: string[]): string[] {
    return words.reduce<string[]>((before, word) => {
      const last = before.at(-1) ?? "";
      const isOneWord = last.length >= 3 && word.length >= 3 && weights.has(rootOf(last + word));
      return isOneWord ? [...before.slice(0, -1), last + word] : [...before, word];
    }, []);
  }

  /** Two words of the guide that were typed as one, such as "payrise". */
  function parted(word: string): string[] {
    if (isKnown(word)) return [word];
    for (let end = 3; end <= word.length - 4; end++) {
      const halves = [word.slice(0, end), word.slice(end)];
      if (halves.every((half) => weights.has(rootOf(half)))) return halves;
    }
    return [word];
  }

  function expandQuery(text: string): Expansion {
    const typed = joined(normalise(text).split(" ")).flatMap(parted);
    const words = typed.map(corrected);
    const phrase = words.join(" ");
    const groups = SYN.filter((group) => group.some((synonym) => has(phrase, synonym)));
    return {
      phrase,
      words: words.filter((word) => word.length >= 2),
      typo: words.filter((word, place) => word !== typed[place]),
      synonyms: [...new Set(groups.flat())].filter((synonym) => !phrase.includes(synonym)),
    };
  }

  function weigh(words: string[]): Asked[] {
    const isCommonWord = (word: string) => COMMON_WORDS.has(rootOf(word));
    const saysMore = words.some((word) => !isCommonWord(word));
    const all = words.map((word) => {
      const like = rootsLike(word);
      // A known word has its own weight: "overtime" is rarer than "over", which is like it.
      const known = [...like.keys()].map((root) => weights.get(root) ?? COMMON_WORD_WEIGHT);
      const similar = known.length > 0 ? Math.min(...known) : COMMON_WORD_WEIGHT;
      const weight = weights.get(rootOf(word)) ?? similar;
      return { like, weight, isCommon: saysMore && isCommonWord(word) };
    });
    const whole = all.reduce((sum, { weight }) => sum + weight, 0);
    return all.map(({ weight, ...word }) => ({ ...word, share: weight / whole }));
  }

  function visibleTopics(showPlanned = SHOW_PLANNED_TOPICS): Topic[] {
    return topics.filter(({ status }) => showPlanned || status === "ready");
  }

  function searchGuide(
    text: string,
    { tag, cat, showPlanned }: SearchOptions = {},
  ): { list: Found[]; query?: Expansion } {
    const visible = new Set(visibleTopics(showPlanned));
    const pool = entries.filter(
      ({ topic }) =>
        visible.has(topic) && (!tag || topic.tags.includes(tag)) && (!cat || topic.cat === cat),
    );
    if (!normalise(text)) {
      return { list: tag || cat ? pool.map(({ topic }) => ({ topic, score: 1, why: [] })) : [] };
    }
    const query = expandQuery(text);
    const asked = weigh(query.words);
    const list = pool
      .map((entry) => scoreOf(entry, query.phrase, asked, weights))
      .filter(({ score }) => score > LEAST_SCORE)
      .map((found): Found =>
        query.typo.length > 0 ? { ...found, why: [...found.why, "spelling"] } : found,
      )
      .toSorted((a, b) => b.score - a.score);
    return { list, query };
  }

  return { expandQuery, visibleTopics, searchGuide };
}
