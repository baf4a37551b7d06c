/*
 * Holds the light or dark theme for the components below `ThemeProvider`, which read and switch it
 * through `useTheme`. It starts from the stored choice or the system's preference, and a toggle
 * changes both the storage and the state. The root element's `dark` class follows the state.
 */
import { createContext, type ReactNode, use, useLayoutEffect, useMemo, useState } from "react";
import { getItem, setItem } from "../storage.ts";

export type Theme = "light" | "dark";

const ThemeContext = createContext<{ theme: Theme; toggleTheme: () => void } | null>(null);

/** Until the user chooses, the system's preference is followed and nothing is stored. */
function initialTheme(): Theme {
  const stored = getItem<string>("theme");
  const isDark = stored ? stored === "dark" : matchMedia("(prefers-color-scheme: dark)").matches;
  return isDark ? "dark" : "light";
}

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [theme, setTheme] = useState(initialTheme);
  // A layout effect runs before the browser paints, so no frame shows the old theme.
  useLayoutEffect(() => {
    document.documentElement.classList.toggle("dark", theme === "dark");
  }, [theme]);

  const choice = useMemo(() => {
    function toggleTheme(): void {
      const next = theme === "light" ? "dark" : "light";
      setItem("theme", next);
      setTheme(next);
    }
    return { theme, toggleTheme };
  }, [theme]);
  return <ThemeContext value={choice}>{children}</ThemeContext>;
}

export function useTheme() {
  const choice = use(ThemeContext);
  if (!choice) throw new Error("useTheme must be used within a ThemeProvider");
  return choice;
}
