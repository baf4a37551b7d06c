/*
 * Holds back two ways of leaving while the editor reports changes, and shows one dialog for both.
 * A route change is stopped by the router's blocker, a window close by the beforeunload event, and
 * confirming resumes whichever was held.
 */
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { useEffect, useRef, useState } from "react";
import { useBlocker } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import type { PageEditor } from "./page/pageEditor.ts";
import { texts } from "./texts.ts";

/** Asks before unsaved text is lost, on a change of page and when the window closes. */
export function LeaveGuard({ editor }: { editor: PageEditor }) {
  const t = useT(texts);
  // The search is compared as well as the path, so going from ?id=1 to ?id=2 also asks.
  const blocker = useBlocker(({ currentLocation: from, nextLocation: to }) => {
    return (from.pathname !== to.pathname || from.search !== to.search) && editor.isChanged();
  });
  const [isClosing, setClosing] = useState(false);
  const mayClose = useRef(false);

  useEffect(() => {
    // The shell shows no question of its own: it only keeps the window open.
    function hold(event: BeforeUnloadEvent): void {
      if (mayClose.current || !editor.isChanged()) return;
      event.preventDefault();
      setClosing(true);
    }
    window.addEventListener("beforeunload", hold);
    return () => window.removeEventListener("beforeunload", hold);
  }, [editor]);

  function leave(): void {
    if (blocker.state === "blocked") return blocker.proceed();
    // Set before the close, because window.close() fires beforeunload again and `hold` would stop
    // it once more. A ref, unlike state, is readable there at once.
    mayClose.current = true;
    setClosing(false);
    window.close();
  }

  if (blocker.state !== "blocked" && !isClosing) return null;
  return (
    <ConfirmDialog
      danger
      title={t("documentEditor.leave.title")}
      message={t("documentEditor.leave.message")}
      confirmLabel={t("documentEditor.leave.confirm")}
      cancelLabel={t("documentEditor.leave.stay")}
      onConfirm={leave}
      onClose={() => {
        setClosing(false);
        blocker.reset?.();
      }}
    />
  );
}
