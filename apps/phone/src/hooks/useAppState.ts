import { useSyncExternalStore } from "react";
import { AppState } from "react-native";

export function onAppStateChange(listener: () => void): () => void {
  const subscription = AppState.addEventListener("change", listener);
  return () => subscription.remove();
}

export const isAppActive = (): boolean => AppState.currentState === "active";
export const useIsAppActive = (): boolean => useSyncExternalStore(onAppStateChange, isAppActive);
