/*
 * Renders the nested routes only while someone is signed in, and otherwise replaces the current
 * address with the login page.
 */
import { Navigate, Outlet } from "react-router";
import { selectIsAuthenticated } from "../../shared/session/authSlice.ts";
import { useAppSelector } from "../../shared/state/hooks.ts";

export function ProtectedRoute() {
  return useAppSelector(selectIsAuthenticated) ? <Outlet /> : <Navigate to="/login" replace />;
}
