import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { hasUnsavedInput } from "@quorvex/ui/Dialog";
import { useWords } from "@quorvex/ui/words.ts";
import {
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from "react";
import { createPath, type Location, useBlocker, useLocation } from "react-router";
import { dropUnfinished } from "../session/unfinishedWork.ts";

interface Guard {
  /** Asked when the user leaves, so that typing renders nothing. */
  isChanged: () => boolean;
  /** Called before the page `to` opens. True if the work is kept meanwhile, so that there is nothing to ask. */
  keep?: (to: string) => boolean;
  /** By default the question says that typed text will be lost. */
  title?: string;
  message?: string;
  confirmLabel?: string;
  cancelLabel?: string;
}

const FORMS: Guard = { isChanged: hasUnsavedInput };

const PageGuardContext = createContext<RefObject<Guard | null> | null>(null);

/** Asks before a page's unsaved work is lost, on a change of page and when the window closes. */
export function LeaveGuard(guard: Guard) {
  const pageGuardRef = use(PageGuardContext);
  useLayoutEffect(() => {
    if (!pageGuardRef) return;
    pageGuardRef.current = guard;
    return () => {
      pageGuardRef.current = null;
    };
  }, [pageGuardRef, guard]);
  return null;
}

/** The returned function tells whether the page, a form or a dialog holds unsaved work. */
export function useHasUnsavedWork(): () => boolean {
  const pageGuardRef = use(PageGuardContext);
  return () => [pageGuardRef?.current, FORMS].some((guard) => guard?.isChanged());
}

function useQuestion() {
  const { unsaved } = useWords();
  const confirm = useConfirm();
  return (guard: Guard) =>
    confirm({
      title: guard.title ?? unsaved.title,
      message: guard.message ?? unsaved.text,
      confirmLabel: guard.confirmLabel ?? unsaved.leave,
      cancelLabel: guard.cancelLabel ?? unsaved.stay,
      danger: true,
    });
}

/**
 * For a page that changes its record without the router: asks as `LeaveGuard` does. True if it may change.
 * A dialog that shows one of several records says itself whether it holds a change.
 */
export function useMayLeave(): (isChanged?: boolean) => Promise<boolean> {
  const pageGuardRef = use(PageGuardContext);
  const ask = useQuestion();
  return async (isChanged) => {
    const guard = isChanged === undefined ? pageGuardRef?.current : { isChanged: () => isChanged };
    return !guard?.isChanged() || ask(guard);
  };
}

/**
 * Stands around every page. It also guards the open dialogs and the page's forms (`isChanged` of `Form`), as
 * the router can be blocked only once.
 */
export function LeaveGuards({ children }: { children: ReactNode }) {
  const ask = useQuestion();
  const { pathname } = useLocation();
  const pageGuard = useRef<Guard | null>(null);
  const mayClose = useRef(false);

  /** Finds what would be lost. Dialogs and forms outlive a change of the page's query. */
  function guardOf(to?: Location): Guard | undefined {
    const guards = [pageGuard.current, to?.pathname === pathname ? null : FORMS];
    const isLost = (guard: Guard | null) =>
      guard?.isChanged() && !(to && guard.keep?.(createPath(to)));
    return guards.find(isLost) ?? undefined;
  }

  const blocker = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      (from.pathname !== to.pathname || from.search !== to.search) && guardOf(to) !== undefined,
  );

  const decide = useEffectEvent(async () => {
    if (blocker.state !== "blocked") return;
    // Looked up again: a button may have closed its dialog just before it left the page.
    const guard = guardOf(blocker.location);
    if (guard) {
      if (!(await ask(guard))) return blocker.reset();
      // The user also gives up what is kept for the guide.
      if (guard.keep) dropUnfinished();
    }
    blocker.proceed();
  });
  // Each attempt has a location of its own. On a slow computer the state can stay "blocked" between two of them.
  useEffect(() => {
    if (blocker.location) void decide();
  }, [blocker.location]);

  // The shell shows no question of its own: it only keeps the window open.
  const hold = useEffectEvent(async (event: BeforeUnloadEvent) => {
    const guard = guardOf();
    if (mayClose.current || !guard) return;
    event.preventDefault();
    if (!(await ask(guard))) return;
    mayClose.current = true;
    window.close();
  });
  useEffect(() => {
    const listener = (event: BeforeUnloadEvent) => void hold(event);
    window.addEventListener("beforeunload", listener);
    return () => window.removeEventListener("beforeunload", listener);
  }, []);

  return <PageGuardContext value={pageGuard}>{children}</PageGuardContext>;
}
