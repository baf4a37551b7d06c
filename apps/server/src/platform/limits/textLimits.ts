/** Limits on what a request may store. The records have none: an old longer text must stay saveable. */
import { type Refused, refused } from "../requests/refused.ts";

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
    const tooLong = {
      code: "TEXT_TOO_LONG",
      field,
      tr: `${tr} en fazla ${trLimit} karakter olabilir`,
      en: `${en} can have at most ${enLimit} characters`,
    };
    return refused(400, tooLong, { limit });
  }
  return undefined;
}

const MAX_FREE_FORM_KB = 10;
const FREE_FORM_NAMES = {
  metadata: { tr: "Ek bilgiler", en: "The metadata" },
  editorMeta: { tr: "Düzenleyici bilgileri", en: "The editor's data" },
};

/** For a field that may hold any JSON. */
export function isLarge(value: unknown): boolean {
  return Buffer.byteLength(JSON.stringify(value) ?? "") > MAX_FREE_FORM_KB * 1024;
}

/** Refuses a free-form value that is too large, unless it is the stored one. */
export function refuseLargeValue(
  field: keyof typeof FREE_FORM_NAMES,
  value: unknown,
  stored?: unknown,
): Refused | undefined {
  if (!isLarge(value) || JSON.stringify(value) === JSON.stringify(stored)) return undefined;
  const { tr, en } = FREE_FORM_NAMES[field];
  const tooLarge = {
    code: "VALUE_TOO_LARGE",
    field,
    tr: `${tr} en fazla ${MAX_FREE_FORM_KB} KB olabilir`,
    en: `${en} can have at most ${MAX_FREE_FORM_KB} KB`,
  };
  return refused(400, tooLarge, { limit: MAX_FREE_FORM_KB });
}
