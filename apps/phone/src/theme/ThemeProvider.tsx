import AsyncStorage from "@react-native-async-storage/async-storage";
import {
  createContext,
  type ReactNode,
  use,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from "react";
import { Appearance } from "react-native";
import { type Look, parseStoredLook } from "./storedLook";
import { type Accent, type Mode, resolveTheme, type Theme } from "./tokens";

const STORAGE_KEY = "appearance";

export interface AppearanceValue extends Look {
  theme: Theme;
  setMode: (mode: Mode) => void;
  setAccent: (accent: Accent) => void;
  /** Changes either axis, or both, with one write. */
  setAppearance: (next: Partial<Look>) => void;
  /** True once the stored look has been read, or reading it has failed. */
  ready: boolean;
  /** False on a first launch, until a look is picked. */
  chosen: boolean;
}

const AppearanceContext = createContext<AppearanceValue | null>(null);

const getDeviceScheme = () => (Appearance.getColorScheme() === "dark" ? "dark" : "light");

/** Instead of `useColorScheme`, whose web version resubscribes at every render and can miss a change. */
function onDeviceSchemeChange(listener: () => void): () => void {
  const subscription = Appearance.addChangeListener(listener);
  return () => subscription.remove();
}

export function ThemeProvider({ children }: { children: ReactNode }) {
  const deviceScheme = useSyncExternalStore(onDeviceSchemeChange, getDeviceScheme);
  const [state, setState] = useState(() => ({ ...parseStoredLook(null), ready: false }));

  useEffect(() => {
    void AsyncStorage.getItem(STORAGE_KEY)
      .catch(() => null)
      .then((text) =>
        setState((now) => (now.ready ? now : { ...parseStoredLook(text), ready: true })),
      );
  }, []);

  const { mode, accent } = state;
  const theme = useMemo(
    () => resolveTheme(mode, accent, deviceScheme),
    [mode, accent, deviceScheme],
  );
  const value = useMemo<AppearanceValue>(() => {
    function setAppearance(next: Partial<Look>): void {
      const look = { mode: next.mode ?? state.mode, accent: next.accent ?? state.accent };
      setState({ ...look, chosen: true, ready: true });
      // If the write fails, the look still holds until the app is closed.
      AsyncStorage.setItem(STORAGE_KEY, JSON.stringify(look)).catch(() => {});
    }
    return {
      ...state,
      theme,
      setAppearance,
      setMode: (next) => setAppearance({ mode: next }),
      setAccent: (next) => setAppearance({ accent: next }),
    };
  }, [state, theme]);

  return <AppearanceContext value={value}>{children}</AppearanceContext>;
}

export function useAppearance(): AppearanceValue {
  const value = use(AppearanceContext);
  if (!value) throw new Error("useAppearance must be used within ThemeProvider");
  return value;
}

export function useTheme(): Theme {
  const value = use(AppearanceContext);
  if (!value) throw new Error("useTheme must be used within ThemeProvider");
  return value.theme;
}
