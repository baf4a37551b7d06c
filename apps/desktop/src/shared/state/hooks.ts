import { useDispatch, useSelector, useStore } from "react-redux";
import type { AppDispatch, RootState, store } from "./store.ts";

export const useAppDispatch = useDispatch.withTypes<AppDispatch>();
export const useAppSelector = useSelector.withTypes<RootState>();
/** For code that runs after the component has gone. */
export const useAppStore = useStore.withTypes<typeof store>();
