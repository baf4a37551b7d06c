/** Turns label tokens into the labels that the screens show, so the guide follows a renamed control. */
import type { Language } from "../../shared/i18n/dictionary.ts";
import { fill, type TextSource } from "../../shared/i18n/translate.ts";
import type { Topic, TopicContent } from "./topic.ts";

export const LABEL_TOKEN = /\[\[([\w.]+)\]\]/gu;

/** Labels in these properties aren't bold. */
const PLAIN_KEYS = new Set(["title", "where", "checksCaption", "q"]);

export type Label = Record<Language, string>;

/** Every feature's texts, by the name of its folder. */
export type Dictionaries = Record<string, Record<Language, TextSource>>;

function labelIn(texts: Dictionaries[string] | undefined, key: string): Label[] {
  const [en, tr] = [texts?.en.find(key), texts?.tr.find(key)];
  return en === undefined || tr === undefined ? [] : [{ en, tr }];
}

/** Two features may use one key for different texts. A key that starts with a folder's name picks that feature. */
export function labelsOfKey(dictionaries: Dictionaries, key: string): Label[] {
  const [folder = "", ...rest] = key.split(".");
  const qualified = Object.hasOwn(dictionaries, folder)
    ? labelIn(dictionaries[folder], rest.join("."))
    : [];
  return qualified.length > 0
    ? qualified
    : Object.values(dictionaries).flatMap((texts) => labelIn(texts, key));
}

/** "FPS (bildirim)" beside the English "FPS" gives "bildirim". */
function turkishPart({ en, tr }: Label): string {
  return tr.startsWith(`${en} (`) && tr.endsWith(")") ? tr.slice(en.length + 2, -1) : tr;
}

export function createLabels(dictionaries: Dictionaries, glossary: Record<string, Label>) {
  function uiLabel(key: string): Label | undefined {
    return Object.hasOwn(glossary, key) ? glossary[key] : labelsOfKey(dictionaries, key)[0];
  }

  /** The screenshots are in English, so a Turkish reader gets the English label with the Turkish one beside it. */
  function resolveLabels(text: string, language: Language, plain: boolean): string {
    return fill(text, language).replaceAll(LABEL_TOKEN, (_token, key: string) => {
      const label = uiLabel(key);
      if (!label) return key;
      const head = plain ? label.en : `<b>${label.en}</b>`;
      const turkish = language === "tr" && turkishPart(label);
      return turkish && turkish !== label.en ? `${head} (${turkish})` : head;
    });
  }

  function localTopic(topic: Topic, language: Language): TopicContent {
    function resolve(value: unknown, property: string): unknown {
      if (typeof value === "string")
        return resolveLabels(value, language, PLAIN_KEYS.has(property));
      if (Array.isArray(value)) return value.map((item) => resolve(item, property));
      if (typeof value !== "object" || value === null) return value;
      return Object.fromEntries(
        Object.entries(value).map(([key, item]) => [key, resolve(item, key)]),
      );
    }
    return resolve(topic[language], "") as TopicContent;
  }

  return { uiLabel, resolveLabels, localTopic };
}

export type Labels = ReturnType<typeof createLabels>;
