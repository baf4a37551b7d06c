/** Looks texts up in the string tables. To add a namespace, add its table to both languages here. */
import * as auth from "./tables/auth";
import * as chat from "./tables/chat";
import * as common from "./tables/common";
import * as employer from "./tables/employer";
import * as payslips from "./tables/payslips";
import * as profile from "./tables/profile";
import * as requests from "./tables/requests";
import * as staff from "./tables/staff";
import * as transfers from "./tables/transfers";

export const resources = {
  en: {
    common: common.en,
    auth: auth.en,
    profile: profile.en,
    payslips: payslips.en,
    employer: employer.en,
    transfers: transfers.en,
    requests: requests.en,
    staff: staff.en,
    chat: chat.en,
  },
  tr: {
    common: common.tr,
    auth: auth.tr,
    profile: profile.tr,
    payslips: payslips.tr,
    employer: employer.tr,
    transfers: transfers.tr,
    requests: requests.tr,
    staff: staff.tr,
    chat: chat.tr,
  },
} as const;

export type Lang = keyof typeof resources;

type English = typeof resources.en;

type Texts = {
  [Namespace in keyof English]: {
    [Key in keyof English[Namespace] & string]: {
      path: `${Namespace}.${Key}`;
      text: English[Namespace][Key];
    };
  }[keyof English[Namespace] & string];
}[keyof English];

type TextByPath = { [Text in Texts as Text["path"]]: Text["text"] };

type ListKey = "common.monthsShort";

/** "namespace.key" of every text. */
export type TextKey = Exclude<keyof TextByPath, ListKey>;

type Placeholders<Text> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? Name | Placeholders<Rest>
  : never;

export interface Translator {
  (path: ListKey): readonly string[];
  /** Without `params` the placeholders stay as they are written. */
  <Key extends TextKey>(
    path: Key,
    params?: Record<Placeholders<TextByPath[Key]>, string | number>,
  ): string;
}

type Tables = Record<string, Record<string, string | readonly string[]> | undefined>;

function translatorOf(lang: Lang): Translator {
  const [own, english]: Tables[] = [resources[lang], resources.en];
  function translate(path: string, params?: Record<string, string | number>) {
    const [namespace = "", key = ""] = path.split(".");
    const text = own?.[namespace]?.[key] ?? english?.[namespace]?.[key] ?? path;
    if (!params || typeof text !== "string") return text;
    return text.replace(/\{(\w+)\}/gu, (placeholder, name: string) =>
      Object.hasOwn(params, name) ? String(params[name]) : placeholder,
    );
  }
  return translate as Translator;
}

/** One function a language, so that whatever is memoised on `t` is recomputed when the language changes. */
export const TRANSLATORS: Record<Lang, Translator> = {
  en: translatorOf("en"),
  tr: translatorOf("tr"),
};

/** For a key that is put together from a server's value, such as a status. */
export function isTextKey(path: string): path is TextKey {
  const [namespace = "", key = ""] = path.split(".");
  return typeof (resources.en as Tables)[namespace]?.[key] === "string";
}
