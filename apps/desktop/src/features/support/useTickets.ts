/*
 * Keeps the ticket list and the selected ticket in step with the server while the support page is
 * mounted. Data flows one way: calls dispatch to the store, and the page reads the store's state.
 * Fresh reads are set off by mounting, a ticket id in the address, notifications and a regular
 * poll.
 */
import type { TicketView } from "@quorvex/contracts/supportTicket";
import { toast } from "@quorvex/ui/toast.ts";
import { useCallback, useEffect, useEffectEvent } from "react";
import { useSearchParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { sharedT } from "../../shared/i18n/translate.ts";
import { combine, every } from "../../shared/observable.ts";
import { realtime } from "../../shared/realtime/realtime.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchTicket, fetchTickets, setCurrentTicket } from "../../shared/state/slices/support.ts";

const BURST_MS = 800;
const POLL_MS = 60_000;

const showFailure = (error: unknown) => toast.error(serverErrorText(error, sharedT()));

/** The tickets and the selection, kept current while the page is open. */
export function useTickets() {
  const dispatch = useAppDispatch();
  const state = useAppSelector(({ support }) => support);
  const [query, setQuery] = useSearchParams();
  const linkedId = query.get("ticket");
  const load = useCallback(() => void dispatch(fetchTickets(undefined)), [dispatch]);

  useEffect(() => {
    dispatch(setCurrentTicket(null));
    load();
  }, [dispatch, load]);

  // A link comes from a notification, so the list that is open may lack what has happened since.
  const readNews = useEffectEvent(
    () => void dispatch(fetchTickets({ quiet: state.items.length > 0 })),
  );
  // With nothing selected, the store selects the ticket that it reads.
  useEffect(() => {
    if (!linkedId) return;
    // The selection must be cleared before the ticket is fetched, or the one selected earlier
    // would stay.
    readNews();
    dispatch(setCurrentTicket(null));
    dispatch(fetchTicket(linkedId)).unwrap().catch(showFailure);
    // Taking the id out lets the same link work again later; replace keeps it out of the browser's
    // history.
    setQuery({}, { replace: true });
  }, [dispatch, linkedId, setQuery]);

  // As an effect event it sees the current selection, so the subscription below needn't be renewed
  // for each change.
  const readQuietly = useEffectEvent(() => {
    void dispatch(fetchTickets({ quiet: true }));
    if (state.currentTicket) void dispatch(fetchTicket(state.currentTicket._id));
  });
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stopListening = realtime.onNotification(() => {
      // Each notification restarts the wait: arrivals at 0, 300 and 600 ms cause one read at 1400
      // ms.
      clearTimeout(timer);
      timer = setTimeout(() => readQuietly(), BURST_MS);
    });
    return combine(
      stopListening,
      every(POLL_MS, () => readQuietly()),
      () => clearTimeout(timer),
    );
  }, []);

  function open(ticket: TicketView): void {
    // The list's copy shows at once, and the fetch then brings it up to date.
    dispatch(setCurrentTicket(ticket));
    dispatch(fetchTicket(ticket._id)).unwrap().catch(showFailure);
  }
  return { ...state, load, open };
}
