import type { Language } from "../../shared/i18n/dictionary.ts";
import { sharedTexts } from "../../shared/i18n/translate.ts";
import { auditTitles } from "./auditTitles.ts";

export interface TitledLog {
  action?: string;
  title?: string | null;
  entity?: { name?: string | null; type?: string | null } | null;
  meta?: object;
}

/** "Company Name" for "companyName", and "Task created" for "task.created". */
export function humanize(name: string): string {
  const words = name.replaceAll(/[._-]+/gu, " ").replaceAll(/(?<=[a-z\d])(?=[A-Z])/gu, " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/**
 * Some rows hold the record's id as its name, which tells a reader nothing. A benefit's name begins with the code of its kind:
 * "medical_insurance — Ann Ward".
 */
export function entityName(
  { entity }: Pick<TitledLog, "entity">,
  { language }: { language: Language },
): string {
  const name = entity?.name?.replace(/^[\da-f]{24}$/u, "") ?? "";
  if (entity?.type !== "Benefit") return name;
  return name.replace(
    /^\w+/u,
    (kind) => sharedTexts[language].find(`benefitNames.${kind}`) ?? kind,
  );
}

/** What precedes the key of a title that several kinds of links or payments share. */
const SHARED_TITLE = /^.*\.(?=public-link\.|kill-progress$)/u;

/** The short form leaves the entity's name out, with the punctuation that led to it. */
export function renderLogTitle(
  { action, title, entity, meta }: TitledLog,
  { language }: { language: Language },
  { short = false } = {},
): string {
  if (!action) return "";
  const template = auditTitles[action.replace(SHARED_TITLE, "")]?.[language];
  if (template === undefined) return title || humanize(action);
  const params = new Map([["name", short ? "" : entityName({ entity }, { language })]]);
  for (const [key, value] of Object.entries(meta ?? {})) {
    if (value !== undefined && typeof value !== "object") params.set(key, String(value));
  }
  const text = template.replaceAll(/\{(\w+)\}/gu, (_, name: string) => params.get(name) ?? "");
  if (!short) return text;
  return text
    .replace(/:\s+\(/u, " (")
    .replaceAll(/\s*\(\s*\)/gu, "")
    .replace(/[:—-]\s*$/u, "")
    .replaceAll(/\s{2,}/gu, " ")
    .trim();
}

/** A title and the name to show after it. A title whose sentence needs the name keeps it, and `name` is empty. */
export function headlineOf(
  log: TitledLog,
  t: { language: Language },
): { title: string; name: string } {
  const [full, short] = [renderLogTitle(log, t), renderLogTitle(log, t, { short: true })];
  return full.startsWith(short)
    ? { title: short, name: entityName(log, t) }
    : { title: full, name: "" };
}

const VISIT = /\.public-link\.(?:viewed|unlocked|unlock-failed|locked|downloaded)$/u;
const VISITOR = { en: "Visitor", tr: "Ziyaretçi" } satisfies Record<Language, string>;

/** Who did it. The visits of a protected link are stored under the person who made the link. */
export function actorOf(
  { action, actorName }: { action?: string; actorName?: string | null },
  { language }: { language: Language },
): string | undefined {
  return VISIT.test(action ?? "") ? VISITOR[language] : (actorName ?? undefined);
}
