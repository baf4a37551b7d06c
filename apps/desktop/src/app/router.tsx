/*
 * Turns the page tables into routes, each loading its code on first use and rendering inside a
 * guard. Signed-in pages are children of the layout, so one `PrivateRoute` covers them all.
 * Unknown addresses go to "/", where that guard takes over.
 */
import type { ReactNode } from "react";
import { createHashRouter, Navigate, type RouteObject } from "react-router";
import { ModuleRoute } from "../features/modules/ModuleRoute.tsx";
import { ErrorBoundary } from "./ErrorBoundary.tsx";
import { CompanyRoute, FullScreenSpinner, PrivateRoute, PublicRoute } from "./guards.tsx";
import { type LoadPage, MODULE_OF_PAGE, PAGES, PUBLIC_PAGES } from "./routes.ts";

function lazyRoute(load: LoadPage, guard: (page: ReactNode) => ReactNode): RouteObject {
  return {
    async lazy() {
      const { default: Page, loader } = await load();
      return { element: guard(<Page />), loader };
    },
  };
}

/**
 * The key gives each path its own `PublicRoute`. Without it, React could keep the session read at
 * "/login" when moving to "/register".
 */
function publicRoute([path, load]: [string, LoadPage]): RouteObject {
  return { path, ...lazyRoute(load, (page) => <PublicRoute key={path}>{page}</PublicRoute>) };
}

function pageRoute([path, load]: [string, LoadPage]): RouteObject {
  const moduleKey = MODULE_OF_PAGE[path];
  // The company check comes first, so a page with a company id would not get a module guard as
  // well.
  const guard = (page: ReactNode) => {
    if (path.includes("/:companyId")) return <CompanyRoute>{page}</CompanyRoute>;
    return moduleKey ? <ModuleRoute moduleKey={moduleKey}>{page}</ModuleRoute> : page;
  };
  return { path, ...lazyRoute(load, guard) };
}

export const router = createHashRouter([
  {
    ErrorBoundary,
    HydrateFallback: FullScreenSpinner,
    children: [
      ...Object.entries(PUBLIC_PAGES).map(publicRoute),
      {
        ...lazyRoute(
          () => import("./layout/Layout.tsx"),
          (layout) => <PrivateRoute>{layout}</PrivateRoute>,
        ),
        children: Object.entries(PAGES).map(pageRoute),
      } as RouteObject,
      { path: "*", element: <Navigate to="/" replace /> },
    ],
  },
]);
