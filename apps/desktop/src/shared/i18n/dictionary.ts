/** The types that check a feature's texts: its keys, its placeholders and its Turkish table. */
import type { statutoryRateVars } from "../taxConfig/taxConfig.ts";

export type Language = "tr" | "en";

/** Chosen by the parameter `count`. */
export interface Plural {
  readonly one: string;
  readonly other: string;
}

type Entry = string | Plural | readonly string[];

export interface Dictionary {
  readonly [key: string]: Entry | Dictionary;
}

/** A table with exactly the keys of `English`. A Turkish noun after a number needs no plural. */
export type Translation<English> = {
  readonly [Key in keyof English]: English[Key] extends string
    ? string
    : English[Key] extends readonly string[]
      ? readonly string[]
      : English[Key] extends Plural
        ? string | Plural
        : Translation<English[Key]>;
};

/** Every dotted key that names a text or a list of texts. */
export type KeyOf<Table> = {
  [Key in keyof Table & (string | number)]: Table[Key] extends Entry
    ? `${Key}`
    : `${Key}.${KeyOf<Table[Key]>}`;
}[keyof Table & (string | number)];

export type EntryAt<Table, Key> = Key extends `${infer Head}.${infer Rest}`
  ? Head extends keyof Table
    ? EntryAt<Table[Head], Rest>
    : never
  : Key extends keyof Table
    ? Table[Key]
    : never;

type Placeholders<Text> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? // "{{name}}" is literal text, as in a help text about template variables.
    (Name extends `{${string}` ? never : Name) | Placeholders<Rest>
  : never;

/** The statutory rates are filled in without the caller. */
type Needed<Found> = Exclude<
  Found extends Plural ? "count" | Placeholders<Found["one" | "other"]> : Placeholders<Found>,
  keyof ReturnType<typeof statutoryRateVars>
>;

export type TextParams = Readonly<Record<string, string | number | null | undefined>>;

export type ParamsFor<Found> = [Needed<Found>] extends [never]
  ? [params?: TextParams]
  : [params: Record<Needed<Found>, string | number> & TextParams];

export type TextFor<Found> = [Found] extends [never]
  ? string
  : Found extends readonly string[]
    ? readonly string[]
    : string;
