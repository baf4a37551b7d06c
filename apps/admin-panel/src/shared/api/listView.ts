import { viewOf } from "./failure.ts";

type Query<Data> = Parameters<typeof viewOf<Data>>[0] & { currentData?: Data | undefined };

/** For a filtered list: the last rows stay while new ones load, but not once the new filter has failed. */
export function listView<Data>(query: Query<Data>) {
  return viewOf({ ...query, data: query.error ? query.currentData : query.data });
}
