/** The state that documents, their folders and e-mail templates have in common: a list and one open record. */
import type { Failure } from "../api/failure.ts";
import { replaceById, upsert, withoutId } from "./lists.ts";

export interface Library<Item> {
  items: Item[];
  current: Item | null;
  loading: boolean;
  success: boolean;
  error: Failure | null;
}

type Identified = { _id: string };

export function emptyLibrary<Item>(): Library<Item> {
  return { items: [], current: null, loading: false, success: false, error: null };
}

export function takeList<Item>(state: Library<Item>, items: Item[]): void {
  state.items = items;
}

export function takeCreated<Item extends Identified>(state: Library<Item>, item: Item): void {
  upsert(state.items, item);
  state.current = item;
}

/** Replaces the record in the list and makes it the open one. */
export function takeOpened<Item extends Identified>(state: Library<Item>, item: Item): void {
  replaceById(state.items, item);
  state.current = item;
}

/** Replaces the record wherever it is shown. */
export function takeChanged<Item extends Identified>(state: Library<Item>, item: Item): void {
  replaceById(state.items, item);
  if (state.current?._id === item._id) state.current = item;
}

export function takeDeleted<Item extends Identified>(state: Library<Item>, id: string): void {
  state.items = withoutId(state.items, id);
  if (state.current?._id === id) state.current = null;
}
