/** The signed-in pages. No route checks a role: the admin API does, on every request. */
import type { ComponentType } from "react";

export const PAGES = {
  "/dashboard": () => import("../features/dashboard/DashboardPage.tsx"),
} satisfies Record<string, () => Promise<{ default: ComponentType }>>;

export type PagePath = keyof typeof PAGES | "/login";
