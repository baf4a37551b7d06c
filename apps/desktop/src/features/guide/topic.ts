/** A guide topic, and the side-by-side form in which topics are written. */
import type { Language } from "../../shared/i18n/dictionary.ts";
import type { SectionId, Tag } from "./catalogue.ts";
import type { GoToKey } from "./goTo.ts";

export interface TopicStep {
  /** A number, "✓" for the closing step, or "i" for an information step. */
  n: string;
  image?: string;
  title: string;
  text: string;
  tip?: string;
  branches?: { title: string; text: string }[];
  done?: boolean;
}

/** Texts may hold `<b>` marks and label tokens such as `[[common.save]]`. */
export interface TopicContent {
  title: string;
  summary: string;
  /** The labels that lead to the place in the program. */
  where: string[];
  before: string[];
  steps: TopicStep[];
  checksIntro: string;
  checksCaption?: string;
  checks: string[];
  faq: { q: string; a: string }[];
}

export interface Topic extends Record<Language, TopicContent> {
  id: string;
  cat: SectionId;
  status: "ready" | "planned";
  tags: Tag[];
  goTo: GoToKey;
  related: string[];
}

/** One text for both languages (such as a bare label token), or English and Turkish. */
export type Both = string | readonly [en: string, tr: string];

export interface StepDraft {
  /** Steps without a kind are numbered. */
  kind?: "done" | "info";
  image?: string;
  title: Both;
  text: Both;
  tip?: Both;
  branches?: { title: Both; text: Both }[];
}

export interface TopicDraft extends Omit<Topic, Language | "status"> {
  status?: Topic["status"];
  title: Both;
  summary: Both;
  where: Both[];
  before: Both[];
  steps: StepDraft[];
  checksIntro?: Both;
  checksCaption?: Both;
  checks: Both[];
  faq: { q: Both; a: Both }[];
}

const CHECKS_INTRO: Both = [
  "You don't have to work these out or remember them.",
  "Bunları hesaplamanız ya da akılda tutmanız gerekmez.",
];
const MARKERS = { done: "✓", info: "i" };

function contentOf(draft: TopicDraft, language: Language): TopicContent {
  const say = (text: Both) => (typeof text === "string" ? text : text[language === "en" ? 0 : 1]);
  const numbered = draft.steps.filter(({ kind }) => !kind);
  return {
    title: say(draft.title),
    summary: say(draft.summary),
    where: draft.where.map(say),
    before: draft.before.map(say),
    steps: draft.steps.map((step) => ({
      n: step.kind ? MARKERS[step.kind] : String(numbered.indexOf(step) + 1),
      image: step.image,
      title: say(step.title),
      text: say(step.text),
      tip: step.tip && say(step.tip),
      branches: step.branches?.map(({ title, text }) => ({ title: say(title), text: say(text) })),
      done: step.kind === "done",
    })),
    checksIntro: say(draft.checksIntro ?? CHECKS_INTRO),
    checksCaption: draft.checksCaption && say(draft.checksCaption),
    checks: draft.checks.map(say),
    faq: draft.faq.map(({ q, a }) => ({ q: say(q), a: say(a) })),
  };
}

/** Both languages stand side by side in a draft, so they can't drift apart in steps or screenshots. */
export function defineTopic(draft: TopicDraft): Topic {
  const { id, cat, status = "ready", tags, goTo, related } = draft;
  return {
    id,
    cat,
    status,
    tags,
    goTo,
    related,
    en: contentOf(draft, "en"),
    tr: contentOf(draft, "tr"),
  };
}
