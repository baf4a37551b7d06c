/** Every page of the client. A page loads when it is first opened. */
import type { ComponentType } from "react";
import type { LoaderFunction } from "react-router";

/** A page file exports its component as default. A `loader` runs before the page renders. */
export type LoadPage = () => Promise<{ default: ComponentType; loader?: LoaderFunction }>;

const toCome: LoadPage = () => import("./PageToCome.tsx");

/** For people who are signed out. */
export const PUBLIC_PAGES = {
  "/login": () => import("../features/auth/Login.tsx"),
  "/register": () => import("../features/auth/Register.tsx"),
} satisfies Record<string, LoadPage>;

/** For people who are signed in. These stand in the layout. */
export const PAGES = {
  "/": toCome,
  "/companies": toCome,
  "/company-details/:companyId": toCome,
  "/employees/:companyId": toCome,
  "/employee/:employeeId": toCome,
  "/payroll/:companyId": toCome,
  "/requests": toCome,
  "/transfers": toCome,
  "/my-team": toCome,
  "/team-chat": toCome,
  "/tools": toCome,
  "/modules": () => import("../features/modules/ModulesPage.tsx"),
  "/notes": toCome,
  "/tasks": toCome,
  "/documents": toCome,
  "/document-editor": toCome,
  "/calendar": toCome,
  "/files": toCome,
  "/settings": toCome,
  "/guide/:topicId?": toCome,
  "/support": toCome,
} satisfies Record<string, LoadPage>;

export type PagePath = keyof typeof PAGES | keyof typeof PUBLIC_PAGES;

/** The pages that open only while their module is switched on. */
export const MODULE_OF_PAGE: Partial<Record<string, string>> = {
  "/notes": "note",
  "/tasks": "task",
  "/documents": "document",
  "/calendar": "calendar",
  "/files": "files",
} satisfies Partial<Record<PagePath, string>>;
