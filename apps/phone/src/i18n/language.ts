/** The app's current language: the device's at first, then the stored choice if there is one. */
import AsyncStorage from "@react-native-async-storage/async-storage";
import { getLocales } from "expo-localization";
import { useSyncExternalStore } from "react";
import { getLang, replaceLang } from "./currentLang";
import { type Lang, type Translator, TRANSLATORS } from "./translate";

const STORAGE_KEY = "qv.locale";

const isLang = (value: unknown): value is Lang => value === "en" || value === "tr";

function deviceLang(): Lang {
  try {
    return getLocales()[0].languageCode === "tr" ? "tr" : "en";
  } catch {
    return "en";
  }
}

replaceLang(deviceLang());
const listeners = new Set<() => void>();

/** Returns a function that removes the listener. */
export function onLangChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Stores the choice unless `persist` is false. The current language is stored only if `persist` is true. */
export function setLang(next: Lang, { persist }: { persist?: boolean } = {}): void {
  if (!isLang(next) || (next === getLang() && persist !== true)) return;
  replaceLang(next);
  if (persist !== false) AsyncStorage.setItem(STORAGE_KEY, next).catch(() => {});
  for (const listener of listeners) listener();
}

export async function loadStoredLang(): Promise<void> {
  const stored = await AsyncStorage.getItem(STORAGE_KEY).catch(() => null);
  if (isLang(stored)) setLang(stored, { persist: false });
}

export const useLang = (): Lang => useSyncExternalStore(onLangChange, getLang);

/** The component renders again, with another `t`, when the language changes. */
export const useT = (): Translator => TRANSLATORS[useLang()];
