/*
 * Keeps the support tickets, the one that is open and the state of the list read. Each request
 * resolves to the data of its answer, and the handlers write the returned ticket back, so a write
 * needs no new read of the list. They differ in what they do to the open ticket: a status change
 * only refreshes it, a read or a reply may also fill an empty place, and a new ticket takes the
 * place over.
 */
import type { SentOnce } from "@quorvex/contracts/api/route";
import type { NewTicket, supportApi } from "@quorvex/contracts/api/support";
import type { CustomerStatus, TicketView } from "@quorvex/contracts/supportTicket";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { supportAPI } from "../../api/services/workspace.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf, replaceById, upsert } from "../lists.ts";

const LIST_FAILED = "slices.support.listFailed";
const SAVE_FAILED = "slices.support.saveFailed";

/** `quiet` is for a refresh in the background, which mustn't blank the list. */
export const fetchTickets = readAction(
  "support/fetchTickets",
  LIST_FAILED,
  async (_options?: { quiet?: boolean }) => (await dataOf(supportAPI.list())).tickets,
);
export const fetchTicket = readAction("support/fetchTicket", LIST_FAILED, (id: string) =>
  dataOf(supportAPI.get(id)),
);
export const createTicket = asyncAction(
  "support/createTicket",
  SAVE_FAILED,
  (ticket: NewTicket & SentOnce) => dataOf(supportAPI.create(ticket)),
);
/**
 * `id` says which ticket is meant; the remaining fields are the reply itself.
 */
export const replyTicket = asyncAction(
  "support/replyTicket",
  SAVE_FAILED,
  ({ id, ...reply }: { id: string } & InputOf<typeof supportApi.reply>) =>
    dataOf(supportAPI.reply(id, reply)),
);
export const updateTicketStatus = asyncAction(
  "support/updateTicketStatus",
  SAVE_FAILED,
  ({ id, status }: { id: string; status: CustomerStatus }) =>
    dataOf(supportAPI.updateStatus(id, status)),
);

const initialState = {
  items: [] as TicketView[],
  currentTicket: null as TicketView | null,
  loading: false,
  error: null as Failure | null,
};

function refreshTicket(state: typeof initialState, ticket: TicketView): void {
  replaceById(state.items, ticket);
  // The id check keeps an answer about one ticket from replacing another that is open.
  if (state.currentTicket?._id === ticket._id) state.currentTicket = ticket;
}

/** Opens the ticket too, unless the person has opened another meanwhile. */
function showTicket(state: typeof initialState, ticket: TicketView): void {
  refreshTicket(state, ticket);
  // Assigns only when nothing is open. With ticket B open, an answer about A updates A's row above
  // and leaves B in place.
  state.currentTicket ??= ticket;
}

export const supportSlice = createSlice({
  name: "support",
  initialState,
  reducers: {
    // Null closes the open ticket, after which the next answer handled by `showTicket` opens its
    // own.
    setCurrentTicket(state, { payload }: PayloadAction<TicketView | null>) {
      state.currentTicket = payload;
    },
  },
  extraReducers: tracking(initialState, (track) => {
    track(fetchTickets, "loading", {
      // Called without options, `quiet` is undefined and `loading` becomes true. With `quiet:
      // true` it becomes false and the list stays visible.
      started: (state, options) => Object.assign(state, { loading: !options?.quiet }),
      done: (state, items) => Object.assign(state, { items }),
    });
    // Null stands where a flag's name would be: `loading` belongs to the list read alone.
    track(fetchTicket, null, showTicket);
    track(replyTicket, null, showTicket);
    // Uses `refreshTicket`, so changing a status from the list doesn't open that ticket.
    track(updateTicketStatus, null, refreshTicket);
    // Unlike `showTicket`, this replaces whichever ticket is open, since the person has just
    // written the new one.
    track(createTicket, null, (state, ticket) => {
      upsert(state.items, ticket);
      state.currentTicket = ticket;
    });
  }),
  selectors: {
    selectTickets: (state) => state.items,
    selectSupportLoading: (state) => state.loading,
    selectCurrentTicket: (state) => state.currentTicket,
  },
});

export const { setCurrentTicket } = supportSlice.actions;
export const { selectTickets, selectSupportLoading, selectCurrentTicket } = supportSlice.selectors;
