/*
 * Offers two ways out of a failed route: reload the same page, or reload at the dashboard. Both
 * load the whole client again, which discards the state that failed.
 */
import { Button } from "@quorvex/ui/Button";
import { FailedState } from "@quorvex/ui/EmptyState";
import { House } from "lucide-react";
import { storedLanguage } from "../shared/i18n/translate.ts";
import { WindowFrame } from "../shared/shell/WindowFrame.tsx";
import { texts } from "./texts.ts";

function reloadAtHome(): void {
  // Changing the hash alone loads nothing, so the reload must follow. In the other order the
  // reload could start at the broken route.
  window.location.hash = "#/";
  window.location.reload();
}

/** Shown when a route fails to load or render. */
export function ErrorBoundary() {
  // The texts are picked with a plain call, not a language hook, so they depend on no React
  // context.
  const t = texts[storedLanguage()];
  return (
    <WindowFrame>
      <main className="m-2 mt-0 grid flex-1 place-items-center rounded-xl bg-canvas">
        <div className="w-md rounded-xl border bg-surface shadow-card">
          <FailedState title={t("routerError.title")} message={t("routerError.message")} compact />
          <div className="flex justify-center gap-2 pb-6">
            <Button icon={House} onClick={reloadAtHome}>
              {t("routerError.home")}
            </Button>
            <Button variant="primary" onClick={() => window.location.reload()}>
              {t("routerError.reload")}
            </Button>
          </div>
        </div>
      </main>
    </WindowFrame>
  );
}
