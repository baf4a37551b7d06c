import { Minus, Square, X } from "lucide-react";
import type { ReactNode } from "react";
import { useObservable } from "../observable.ts";
import { clientOutdated } from "../api/client.ts";
import { useLanguage } from "../i18n/language.tsx";
import { bridge } from "./bridge.ts";

const WINDOW_BUTTONS = [
  { command: "minimize", icon: <Minus className="size-3.5" /> },
  { command: "maximize", icon: <Square className="size-3" /> },
  { command: "close", icon: <X /> },
] as const;

/** macOS always draws its own window buttons; Windows and Linux do where the overlay works. */
function systemDrawsButtons(): boolean {
  const { windowControlsOverlay } = navigator as { windowControlsOverlay?: { visible: boolean } };
  return navigator.userAgent.includes("Macintosh") || windowControlsOverlay?.visible === true;
}

/**
 * The window has no frame of its own. This one is dark in both themes, because the system's window
 * buttons are white. Its top strip drags the window.
 */
export function WindowFrame({ children }: { children?: ReactNode }) {
  const { t } = useLanguage();
  const isOutdated = useObservable(clientOutdated);
  const commands = systemDrawsButtons() ? undefined : bridge().api?.window;

  return (
    <div className="flex h-dvh flex-col overflow-hidden bg-chrome">
      {/* Above every dialog: a click on Minimise must not meet its backdrop, which closes the dialog. */}
      <div className="dark drag-region relative z-10200 flex h-(--title-bar) shrink-0 justify-end bg-chrome text-muted select-none">
        {isOutdated && (
          <p
            role="alert"
            className="absolute top-1 left-1/2 -translate-x-1/2 rounded-md bg-warning-soft px-3 py-1 text-xs font-semibold whitespace-nowrap text-warning"
          >
            {t("serverErrors.CLIENT_OUTDATED")}
          </p>
        )}
        {commands &&
          WINDOW_BUTTONS.map(({ command, icon }) => (
            <button
              key={command}
              type="button"
              tabIndex={-1}
              aria-label={t(`window.${command}`)}
              onClick={() => commands[command]()}
              className="no-drag grid w-11 place-items-center hover:bg-hover hover:text-white last:hover:bg-danger-solid"
            >
              {icon}
            </button>
          ))}
      </div>
      <div className="flex min-h-0 flex-1">{children}</div>
    </div>
  );
}
