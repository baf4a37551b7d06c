/** The quick poll on every desktop's dashboard. Only counts are reported, never who voted. */
import { route, type Success } from "../route.ts";

export const MIN_OPTIONS = 2;
export const MAX_OPTIONS = 10;
export const POLL_LIMITS = { question: 300, label: 160, key: 64 } as const;

export interface PollInput {
  question: string;
  /** A missing key is made from the label. */
  options: { label: string; key?: string | null }[];
  multi?: boolean;
  expiresAt?: string | null;
}

export interface StoredPoll {
  _id: string;
  question: string;
  options: { key: string; label: string }[];
  active: boolean;
  multi: boolean;
  expiresAt: string | null;
  createdBy: string | null;
  createdAt: string;
  /** For a closed poll, when it was closed. */
  updatedAt: string;
}

export type PollState = "active" | "ended" | "closed";

export interface ListedPoll extends StoredPoll {
  /** Each percentage is rounded on its own, so they need not add up to 100. */
  options: { key: string; label: string; count: number; percent: number }[];
  /** The number of people who voted. */
  totalVotes: number;
  state: PollState;
}

export const adminPollsApi = {
  list: route("GET", "/polls").typed<{
    query: { limit?: number };
    response: Success<ListedPoll[]>;
  }>(),
  /** Closes every other poll. */
  create: route("POST", "/polls").typed<{
    body: PollInput;
    response: Success<StoredPoll & { closedOthers: number }>;
  }>(),
  close: route("POST", "/polls/:id/close").typed<{ response: Success<StoredPoll> }>(),
};
