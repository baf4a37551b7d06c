import { router, useLocalSearchParams, type useNavigationContainerRef } from "expo-router";
import { peekRole } from "../session/role";
import { PATHS } from "./paths";

type Container = ReturnType<typeof useNavigationContainerRef>;
type State = NonNullable<Parameters<Container["resetRoot"]>[0]>;

let container: Container | null = null;

/** Called once by the root layout. */
export function setNavigationContainer(ref: Container): void {
  container = ref;
}

function withoutHistory(state: State): State {
  const shown = state.routes[state.index ?? state.routes.length - 1];
  if (!shown) return state;
  const route = shown.state ? { ...shown, state: withoutHistory(shown.state) } : shown;
  return { ...state, index: 0, routes: [route] } as State;
}

/** Opens a screen with nothing behind it. `router.replace` alone would leave the earlier screens for Back. */
export function resetTo(path: string): void {
  const state = container?.isReady() ? container.getRootState() : undefined;
  if (state) container?.resetRoot(withoutHistory(state));
  router.replace(path);
}

/** A screen that a link has opened has nothing behind it, and goes to `fallback`: by default the active role's home. */
export function goBack(fallback: string = PATHS[peekRole() ?? "employee"]): void {
  if (router.canGoBack()) router.back();
  else router.replace(fallback);
}

/** A route parameter as text: the first of several values, and "" if it is absent. */
export function useParam(name: string): string {
  const value = useLocalSearchParams()[name];
  return (Array.isArray(value) ? value[0] : value) ?? "";
}
