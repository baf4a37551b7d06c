/*
 * Gives components one shared view of the module list in the store and starts loading it when
 * needed.
 */
import { useEffect } from "react";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchMyModules } from "../../shared/state/slices/modules.ts";

/** The person's modules; `entries` is undefined until they are loaded. Requests them if nobody has. */
export function useMyModules() {
  const dispatch = useAppDispatch();
  const { myModules, myModulesLoaded, loading, error } = useAppSelector((state) => state.modules);

  useEffect(() => {
    // The thunk reads the store when the effect runs, not the values from the render. With the
    // sidebar and a page mounting together, the second can see a request that the first has just
    // started.
    dispatch((_, getState) => {
      const { modules } = getState();
      if (!modules.myModulesLoaded && !modules.loading.myModules) void dispatch(fetchMyModules());
    });
  }, [dispatch]);

  // Once a list is loaded, an error in the store is not reported as a load failure, so callers
  // keep showing their entries.
  return {
    entries: myModulesLoaded ? myModules : undefined,
    failure: myModulesLoaded || loading.myModules ? null : error,
    reload: () => dispatch(fetchMyModules()),
  };
}
