import { getItem } from "../storage.ts";
import { statutoryRateVars } from "../taxConfig/taxConfig.ts";
import type {
  Dictionary,
  EntryAt,
  KeyOf,
  Language,
  ParamsFor,
  Plural,
  TextFor,
  TextParams,
  Translation,
} from "./dictionary.ts";
import { en as sharedEn } from "./en.ts";
import { tr as sharedTr } from "./tr.ts";

/** What a shared function needs of any feature's `t`. */
export interface TextSource {
  readonly language: Language;
  /** For a key that is only known at run time, such as a server code. Undefined if it has no text. */
  readonly find: (key: string, params?: TextParams) => string | undefined;
}

type Shared = typeof sharedEn;
type Found<Table, Key> = EntryAt<Table, Key> | EntryAt<Shared, Key>;

/** For a key without a text, the compiler takes `Key` for all keys. Without parameters, its error then names the key. */
type Params<Table, Key> = [KeyOf<Table> | KeyOf<Shared>] extends [Key]
  ? [params?: TextParams]
  : ParamsFor<Found<Table, Key>>;

/** Translates the keys of one feature, and the shared ones. */
export interface Translator<Table = Shared> extends TextSource {
  <Key extends KeyOf<Table> | KeyOf<Shared>>(
    key: Key,
    ...params: Params<Table, Key>
  ): TextFor<Found<Table, Key>>;
}

/** A feature's `t` in each language. */
export type Texts<Table> = Readonly<Record<Language, Translator<Table>>>;

export type SharedKey = KeyOf<Shared>;

const SHARED: Record<Language, Dictionary> = { en: sharedEn, tr: sharedTr };

function walk(table: unknown, key: string): unknown {
  let reached = table;
  for (const part of key.split(".")) {
    if (typeof reached !== "object" || reached === null || !Object.hasOwn(reached, part)) {
      return undefined;
    }
    reached = (reached as Record<string, unknown>)[part];
  }
  return reached;
}

function isPlural(entry: unknown): entry is Plural {
  return typeof entry === "object" && entry !== null && "one" in entry && "other" in entry;
}

/**
 * One pass, so a value that holds "$&" or "{x}" is inserted as it is. If it ends with a full stop, as "Account no." and "Bar Ltd."
 * do, that one also ends the sentence.
 */
export function fill(text: string, language: Language, given: TextParams = {}): string {
  const provisional = (language === "en" ? sharedEn : sharedTr).common.provisional;
  const params: TextParams = text.includes("{stat")
    ? { ...statutoryRateVars(provisional), ...given }
    : given;
  return text.replaceAll(
    /(?<!\{)\{(\w+)\}(\.(?=\s|$))?/gu,
    (placeholder, name: string, stop: string = "") => {
      if (!Object.hasOwn(params, name)) return placeholder;
      const value = String(params[name] ?? "");
      return value.endsWith(".") ? value : value + stop;
    },
  );
}

function createTranslator<Table>(table: unknown, language: Language): Translator<Table> {
  function resolve(key: string, params: TextParams = {}): unknown {
    const entry = walk(table, key) ?? walk(SHARED[language], key);
    const filled = (text: string) => fill(text, language, params);
    if (typeof entry === "string") return filled(entry);
    if (Array.isArray(entry)) return entry.map(filled);
    if (isPlural(entry)) return filled(Number(params["count"]) === 1 ? entry.one : entry.other);
    return entry;
  }
  function t(key: string, params?: TextParams): unknown {
    const text = resolve(key, params);
    if (text === undefined) console.warn(`Translation key not found: ${key}`);
    return text ?? key;
  }
  function find(key: string, params?: TextParams): string | undefined {
    const text = resolve(key, params);
    return typeof text === "string" ? text : undefined;
  }
  return Object.assign(t, { language, find }) as Translator<Table>;
}

/** Call it in a feature's `texts.ts`. Only that feature imports it, so its texts load with its page. */
export function defineTexts<English extends Dictionary>(
  en: English,
  tr: NoInfer<Translation<English>>,
): Texts<English> {
  return { en: createTranslator(en, "en"), tr: createTranslator(tr, "tr") };
}

export const sharedTexts = defineTexts(sharedEn, sharedTr);

export function storedLanguage(): Language {
  return getItem("language") === "en" ? "en" : "tr";
}

/** The shared `t` in the user's language, for code outside components. */
export function sharedT(): Translator {
  return sharedTexts[storedLanguage()];
}

export function langText(key: SharedKey): string {
  return sharedT().find(key) ?? key;
}
