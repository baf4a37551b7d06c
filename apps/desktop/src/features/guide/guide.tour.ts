/*
 * Lists the guide's states as stops on one route, told apart by query, user or topic. `topic`
 * makes a `prepare` that resolves to the route's `topicId`.
 */
import type { Stop } from "../../../test/stop.ts";

const route = "/guide/:topicId?";
const topic = (topicId: string) => () => Promise.resolve({ params: { topicId } });

export const stops: Stop[] = [
  { name: "home", route },
  { name: "section", route, query: "?cat=pay" },
  { name: "results", route, query: "?q=notte" },
  { name: "no-results", route, query: "?q=zzzzzz" },
  { name: "topic", route, prepare: topic("not-write") },
  { name: "module-off", route, as: "newAgent", prepare: topic("doc-write") },
  { name: "not-found", route, prepare: topic("nothing") },
];
