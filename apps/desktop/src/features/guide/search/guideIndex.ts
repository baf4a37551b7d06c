/** The search index: what each topic says, and how much each word says. Both languages are in one index. */
import { GUIDE_TAGS } from "../catalogue.ts";
import type { Labels } from "../labels.ts";
import type { Topic, TopicContent } from "../topic.ts";
import { COMMON_WORDS } from "./commonWords.ts";
import { normalise, rootsOf, stripTags } from "./words.ts";

export const FIELDS = ["title", "tags", "summary", "body"] as const;

/** Also of a word that the guide doesn't know. One that a single topic has in its headings weighs 4. */
export const COMMON_WORD_WEIGHT = 0.4;

type Fields = Record<(typeof FIELDS)[number], string>;

/** A title, a step's title, a question of the FAQ or a synonym. */
interface Heading {
  roots: string[];
  source: "title" | "body" | "synonym";
}

export interface Entry {
  topic: Topic;
  texts: Fields;
  /** The roots of each text, in the order of `FIELDS`. */
  roots: Set<string>[];
  headings: Heading[];
  synonyms: string[];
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

function fields(topic: Topic, both: TopicContent[]): Fields {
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

function headingsOf(both: TopicContent[], synonyms: string[]): Heading[] {
  const from = (source: Heading["source"], texts: string[]) =>
    texts.map((text) => ({ source, roots: rootsOf(normalise(stripTags(text))) }));
  return [
    ...both.flatMap(({ title, steps, faq }) => [
      ...from("title", [title]),
      ...from("body", [...steps.map((step) => step.title), ...faq.map(({ q }) => q)]),
    ]),
    ...from("synonym", synonyms),
  ];
}

/** `synonymGroups` are folded. A group belongs to the topics whose title has its first phrase. */
export function createIndex(topics: Topic[], synonymGroups: string[][], labels: Labels) {
  const entries = topics.map((topic): Entry => {
    const both = [labels.localTopic(topic, "en"), labels.localTopic(topic, "tr")];
    const texts = fields(topic, both);
    const synonyms = synonymGroups.filter(([first = ""]) => texts.title.includes(first)).flat();
    const roots = FIELDS.map((field) => new Set(rootsOf(texts[field])));
    return { topic, texts, roots, synonyms, headings: headingsOf(both, synonyms) };
  });

  const weights = new Map<string, number>();
  const inHeadings = entries.map(
    ({ headings }) => new Set(headings.flatMap((heading) => heading.roots)),
  );
  for (const root of new Set(
    [...inHeadings, ...entries.flatMap(({ roots }) => roots)].flatMap((of) => [...of]),
  )) {
    const count = inHeadings.filter((of) => of.has(root)).length;
    weights.set(
      root,
      COMMON_WORDS.has(root)
        ? COMMON_WORD_WEIGHT
        : Math.log(1 + topics.length / Math.max(1, count)),
    );
  }
  return { entries, weights };
}
