"use client";

import { Monitor, Moon, Sun } from "lucide-react";
import { useEffect, useState } from "react";
import { useIsHydrated } from "../useIsHydrated.ts";

export type ThemeMode = "light" | "dark" | "system";

/**
 * The init script reads this key by its literal name, so the two must change together.
 */
const STORAGE_KEY = "theme";
const NEXT_MODE = { system: "light", light: "dark", dark: "system" } as const;
const ICONS = { light: Sun, dark: Moon, system: Monitor };

/**
 * Anything but "light" or "dark", a missing entry and blocked storage included, counts as
 * "system".
 */
function storedMode(): ThemeMode {
  try {
    const stored = localStorage.getItem(STORAGE_KEY);
    return stored === "light" || stored === "dark" ? stored : "system";
  } catch {
    return "system";
  }
}

function storeMode(mode: ThemeMode): void {
  try {
    localStorage.setItem(STORAGE_KEY, mode);
  } catch {
    // Storage is blocked: the choice lasts as long as the page.
  }
}

export function ThemeToggle({ labels }: { labels: Record<ThemeMode, string> }) {
  const isHydrated = useIsHydrated();
  const [chosen, setChosen] = useState<ThemeMode>();
  // A click wins over storage, so the choice holds even if it couldn't be saved. Until hydration
  // the mode is "system", because the server can't read storage and both sides must render the
  // same icon.
  const mode = chosen ?? (isHydrated ? storedMode() : "system");
  const Icon = ICONS[mode];

  useEffect(() => {
    // Before hydration `mode` is a placeholder; applying it would overwrite the theme that the
    // init script has set.
    if (!isHydrated) return undefined;
    const prefersDark = matchMedia("(prefers-color-scheme: dark)");
    const apply = (): void => {
      const root = document.documentElement;
      root.dataset["theme"] = mode;
      root.classList.toggle("dark", mode === "system" ? prefersDark.matches : mode === "dark");
    };
    apply();
    // Lets an open page follow the device's setting in system mode. In the other modes `apply`
    // repeats the same result.
    prefersDark.addEventListener("change", apply);
    return () => prefersDark.removeEventListener("change", apply);
  }, [isHydrated, mode]);

  return (
    <button
      type="button"
      aria-label={labels[mode]}
      title={labels[mode]}
      className="no-print grid size-10 shrink-0 place-items-center rounded-md text-muted hover:bg-hover hover:text-ink"
      onClick={() => {
        storeMode(NEXT_MODE[mode]);
        setChosen(NEXT_MODE[mode]);
      }}
    >
      <Icon className="size-5" />
    </button>
  );
}
