import { useDispatch, useSelector } from "react-redux";
import { selectUser } from "../session/authSlice.ts";
import type { AppStore } from "./store.ts";

export const useAppDispatch = useDispatch.withTypes<AppStore["dispatch"]>();
export const useAppSelector = useSelector.withTypes<ReturnType<AppStore["getState"]>>();

/** The signed-in administrator. */
export const useAdmin = () => useAppSelector(selectUser);

/** False for a viewer, who is offered no change. The API checks the role again. */
export function useCanChange(): boolean {
  const role = useAdmin()?.role;
  return role === "admin" || role === "super_admin";
}
