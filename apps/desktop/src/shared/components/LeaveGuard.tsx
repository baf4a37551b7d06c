import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useBlocker } from "react-router";

interface Props {
  /** Asked when the user leaves, so that typing renders nothing. */
  isChanged: () => boolean;
  title: string;
  message: string;
  confirmLabel: string;
  cancelLabel: string;
}

/** Asks before unsaved work is lost, on a change of page and when the window closes. */
export function LeaveGuard({ isChanged, ...question }: Props) {
  const blocker = useBlocker(({ currentLocation: from, nextLocation: to }) => {
    return (from.pathname !== to.pathname || from.search !== to.search) && isChanged();
  });
  const [isClosing, setClosing] = useState(false);
  const mayClose = useRef(false);

  // The shell shows no question of its own: it only keeps the window open.
  const hold = useEffectEvent((event: BeforeUnloadEvent) => {
    if (mayClose.current || !isChanged()) return;
    event.preventDefault();
    setClosing(true);
  });
  useEffect(() => {
    const listener = (event: BeforeUnloadEvent) => hold(event);
    window.addEventListener("beforeunload", listener);
    return () => window.removeEventListener("beforeunload", listener);
  }, []);

  function leave(): void {
    if (blocker.state === "blocked") return blocker.proceed();
    mayClose.current = true;
    setClosing(false);
    window.close();
  }

  if (blocker.state !== "blocked" && !isClosing) return null;
  return (
    <ConfirmDialog
      danger
      {...question}
      onConfirm={leave}
      onClose={() => {
        setClosing(false);
        blocker.reset?.();
      }}
    />
  );
}
