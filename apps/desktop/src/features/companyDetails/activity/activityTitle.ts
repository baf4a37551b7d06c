import type { Language } from "../../../shared/i18n/dictionary.ts";
import { auditTitles } from "./auditTitles.ts";

interface Log {
  action?: string;
  title?: string;
  entity?: { name?: string };
  meta?: Record<string, unknown>;
}

/** "Employee leaver marked" for "employee.leaver.marked". */
function readable(action: string): string {
  const words = action.replaceAll(/[._-]+/gu, " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

export function activityTitle(
  { action = "", title, entity, meta = {} }: Log,
  language: Language,
): string {
  const template = auditTitles[action.replace(/^.*\.(?=public-link\.)/u, "")]?.[language];
  if (template === undefined) return title || readable(action);
  const plain = Object.entries(meta).filter(
    ([, value]) => value !== undefined && typeof value !== "object",
  );
  const params = new Map([
    ["name", entity?.name ?? ""],
    ...plain.map(([key, value]) => [key, String(value)] as const),
  ]);
  return template
    .replaceAll(/\{(\w+)\}/gu, (_, name: string) => params.get(name) ?? "")
    .replaceAll(/ {2,}/gu, " ")
    .trim();
}
