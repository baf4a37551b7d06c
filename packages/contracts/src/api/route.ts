/**
 * How a route is declared. The server's handler and the client's call are both checked against the
 * declaration, so renaming a field breaks the build on both sides.
 *
 *     export const notesApi = {
 *       update: route("PUT", "/notes/:noteId").typed<{ body: NoteInput; response: Success<Note> }>(),
 *     };
 */

export type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE";

export interface RouteTypes {
  query?: object;
  /** A JSON body, or the fields of a multipart form. */
  body?: unknown;
  /** The JSON body of a 2xx response, or `FileResponse`. Refusals have their own shape: `ErrorBody`. */
  response: unknown;
}

/** In any other text of a body. */
export const MAX_TEXT = 20_000;
/** In any other list of a body. */
export const MAX_ITEMS = 5_000;

/**
 * What a route's JSON body may hold. The server checks it before it parses the body, and finds the route by its
 * method and path. Declared by routes whose forms hold more than `USUAL_BODY`.
 */
export interface BodyLimit {
  maxMb: number;
  /** Counted over the whole body: every field of an object and every item of a list. */
  maxValues: number;
  /** The fields whose text may have more than `MAX_TEXT` characters. */
  longTexts: readonly string[];
  /** The fields whose list may have more than `MAX_ITEMS` items. */
  longLists: readonly string[];
}

/** The body of any other route, from a caller who is signed in. */
export const USUAL_BODY: BodyLimit = { maxMb: 1, maxValues: 3_000, longTexts: [], longLists: [] };

/** The body of a route that takes a letter, a payslip or another page as HTML, in these fields. */
export function wholePage(...longTexts: readonly string[]): Partial<BodyLimit> {
  return { maxMb: 16, longTexts };
}

export interface Route<
  Path extends string = string,
  Types extends RouteTypes = RouteTypes,
  Verb extends Method = Method,
> {
  readonly method: Verb;
  /** The full path, with `:name` for each parameter. */
  readonly path: Path;
  readonly body?: Partial<BodyLimit>;
  /**
   * Although it isn't a GET, it only reads, computes, or prepares what nobody uses without the answer, such as a link. So a
   * lost answer can't hide a change.
   */
  readonly changesNothing?: true;
  /** Never set at run time; it only carries the types. */
  readonly types?: Types;
}

/** Two calls, because TypeScript can't infer `Path` when `Types` is given explicitly in the same call. */
export function route<Verb extends Method, const Path extends string>(
  method: Verb,
  path: Path,
  body?: Partial<BodyLimit>,
) {
  const declared = { method, path, ...(body && { body }) };
  return {
    typed: <Types extends RouteTypes>(): Route<Path, Types, Verb> => declared,
    /** `typed`, for a route with `changesNothing`. */
    reading: <Types extends RouteTypes>(): Route<Path, Types, Verb> => ({
      ...declared,
      changesNothing: true,
    }),
  };
}

/** The usual envelope of a successful response. */
export interface Success<Data> {
  success: true;
  data: Data;
}

/** A successful response with a text for the user: "Türkçe / English", or Turkish alone. */
export interface SuccessMessage {
  success: true;
  message: string;
}

/**
 * Sent with a list or a text that is saved as a whole: `digestOf` what the client had loaded. If the stored
 * one has changed since, the save is refused with 409 CHANGED_MEANWHILE. Older desktops send none (`savesWithoutDigest`).
 */
export interface LoadedDigest {
  loadedDigest?: string;
}

/**
 * The same for the description of a task or an event, whose `loadedDigest` is that of a list. Older desktops send none
 * (`savesOverDescriptions`).
 */
export interface DescriptionDigest {
  descriptionDigest?: string;
}

/** Sending the same `clientId` again returns what the first send stored, with `isRepeat`. */
export interface SentOnce {
  clientId?: string;
}

export interface MaybeRepeated {
  isRepeat?: true;
}

/** Pages count from 1. */
export interface PageQuery {
  page?: number;
  limit?: number;
}

/** Where a page is in its list. Each list adds its total under a name of its own. */
export interface PagePosition {
  currentPage: number;
  totalPages: number;
  hasNext: boolean;
  hasPrev: boolean;
}

/** The body of a refusal. Older routes send no `code`, and some families add keys of their own. */
export interface ErrorBody {
  success: false;
  code?: string;
  /** "Türkçe / English", or Turkish alone. */
  message: string;
  messageEn?: string;
  /** The input field at fault. */
  field?: string;
  fields?: string[];
}

/** Marks a response that is a file (PDF, CSV, ZIP) instead of JSON. */
export interface FileResponse {
  readonly isFile: true;
}

/** A type after `JSON.stringify` and `JSON.parse`: dates and object ids are strings. */
export type Json<T> = T extends string | number | boolean | null | undefined
  ? T
  : T extends Date | { toHexString(): string }
    ? string
    : T extends object
      ? { [Key in keyof T]: Json<T[Key]> }
      : T;

type ParamNames<Path extends string> = Path extends `${string}:${infer Rest}`
  ? Rest extends `${infer Name}/${infer Tail}`
    ? Name | ParamNames<Tail>
    : Rest
  : never;

type Declared<R extends Route, Key extends keyof RouteTypes> = Key extends keyof NonNullable<
  R["types"]
>
  ? NonNullable<R["types"]>[Key]
  : undefined;

export type ParamsOf<R extends Route> = Record<ParamNames<R["path"]>, string>;
export type QueryOf<R extends Route> = Declared<R, "query">;
export type BodyOf<R extends Route> = Declared<R, "body">;
/** The response as a client receives it. */
export type ResponseOf<R extends Route> = Json<Declared<R, "response">>;
/** The `data` of a response in the `Success` envelope. */
export type DataOf<R extends Route> = ResponseOf<R> extends { data: infer Data } ? Data : never;

/** The route's path with its parameters filled in, each encoded as exactly one segment. */
export function pathOf<R extends Route>({ path }: R, params: ParamsOf<R>): string {
  return path.replaceAll(/:(\w+)/gu, (_match, name: string) => {
    const value = (params as Record<string, string | undefined>)[name];
    // URL parsers resolve "." and ".." even when they are percent-encoded.
    if (!value || value === "." || value === "..") {
      throw new Error(`invalid value for :${name} in ${path}`);
    }
    return encodeURIComponent(value);
  });
}
