/** Limits on the texts in a request. The records have none: an old longer text must stay saveable. */
import { Refused } from "./refused.ts";

const NAMES = {
  title: { tr: "Başlık", en: "The title" },
  name: { tr: "Ad", en: "The name" },
  subject: { tr: "Konu", en: "The subject" },
  description: { tr: "Açıklama", en: "The description" },
  body: { tr: "İçerik", en: "The content" },
  comment: { tr: "Yorum", en: "The comment" },
  reason: { tr: "Neden", en: "The reason" },
  note: { tr: "Not", en: "The note" },
  attendee: { tr: "Katılımcı", en: "An attendee" },
  tag: { tr: "Etiket", en: "A tag" },
};

type Field = keyof typeof NAMES;

/** Refuses the first text that is longer than its limit, unless it is the stored one. */
export function refuseLongText(
  limits: { readonly [field in Field]?: number },
  texts: { readonly [field in Field]?: unknown },
  stored?: { readonly [field in Field]?: unknown },
): Refused | undefined {
  for (const field of Object.keys(texts) as Field[]) {
    const text = texts[field];
    const limit = limits[field] ?? Infinity;
    if (typeof text !== "string" || text.length <= limit || text === stored?.[field]) continue;
    const { tr, en } = NAMES[field];
    const [trLimit, enLimit] = [limit.toLocaleString("tr-TR"), limit.toLocaleString("en-GB")];
    const message = `${tr} en fazla ${trLimit} karakter olabilir / ${en} can have at most ${enLimit} characters`;
    return new Refused(400, { code: "TEXT_TOO_LONG", message, field, limit });
  }
  return undefined;
}
