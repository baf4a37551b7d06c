/** Whether the signed-in screens may be shown. The auto-lock compares a time stamp on return; no timer runs. */
import AsyncStorage from "@react-native-async-storage/async-storage";
import { AppState, type AppStateStatus, type NativeEventSubscription } from "react-native";
import { createListeners } from "../lib/listeners";

const STORAGE_KEY = "qv.autoLockMs";

export const LOCK_AFTER_MS = 300_000;
export const AUTO_LOCK_OPTIONS = [
  { key: "off", ms: 0 },
  { key: "5m", ms: LOCK_AFTER_MS },
  { key: "30m", ms: 1_800_000 },
  { key: "60m", ms: 3_600_000 },
] as const;

let autoLockMs: number = LOCK_AFTER_MS;
let leftAtMs: number | null = null;
/** The app starts locked, so that no link can open a screen before the PIN. */
let locked = true;
let watcher: NativeEventSubscription | null = null;
const listeners = createListeners();

export const subscribe = listeners.add;
export const isLocked = (): boolean => locked;
export const getAutoLockMs = (): number => autoLockMs;

export async function loadAutoLock(): Promise<number> {
  const stored = await AsyncStorage.getItem(STORAGE_KEY).catch(() => null);
  autoLockMs = AUTO_LOCK_OPTIONS.find(({ ms }) => String(ms) === stored)?.ms ?? LOCK_AFTER_MS;
  return autoLockMs;
}

/** Ignores a duration that is not one of `AUTO_LOCK_OPTIONS`. */
export async function setAutoLockMs(ms: number): Promise<void> {
  if (!AUTO_LOCK_OPTIONS.some((option) => option.ms === ms)) return;
  autoLockMs = ms;
  leftAtMs = null;
  await AsyncStorage.setItem(STORAGE_KEY, String(ms)).catch(() => {});
}

export function markLocked(): void {
  locked = true;
  listeners.emit();
}

export function markUnlocked(): void {
  locked = false;
  leftAtMs = null;
  listeners.emit();
}

function followAppState(state: AppStateStatus): void {
  if (state === "inactive" || state === "background") leftAtMs ??= Date.now();
  if (state !== "active") return;
  const trips = autoLockMs > 0 && leftAtMs !== null && Date.now() - leftAtMs >= autoLockMs;
  leftAtMs = null;
  if (trips) markLocked();
}

export function start(): void {
  if (watcher) return;
  void loadAutoLock();
  watcher = AppState.addEventListener("change", followAppState);
}

export function stop(): void {
  watcher?.remove();
  watcher = null;
  leftAtMs = null;
}
