import { lazy } from "react";
import { Navigate, Route, Routes } from "react-router";
import { LoginPage } from "../features/auth/LoginPage.tsx";
import { ProtectedRoute } from "../features/auth/ProtectedRoute.tsx";
import { AdminLayout } from "./layout/AdminLayout.tsx";
import { PAGES } from "./routes.ts";

const pages = Object.entries(PAGES).map(([path, load]) => (
  <Route key={path} path={path} Component={lazy(load)} />
));

export function AppRoutes() {
  return (
    <Routes>
      <Route path="/login" element={<LoginPage />} />
      <Route element={<ProtectedRoute />}>
        <Route element={<AdminLayout />}>{pages}</Route>
      </Route>
      <Route path="*" element={<Navigate to="/dashboard" replace />} />
    </Routes>
  );
}
