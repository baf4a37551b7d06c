/** What each type of account is offered. The server checks every request again. */
import type { PersonType } from "@quorvex/contracts/account";

export const MENU_VISIBILITY = {
  myTeam: ["agent", "employer"],
  manageTeam: ["agent", "employer"],
  teamChat: ["team"],
  transfers: ["agent"],
  createCompany: ["agent"],
  importCompanies: ["agent"],
  importExportCompanies: ["agent", "employer"],
} satisfies Record<string, PersonType[]>;

export type MenuKey = keyof typeof MENU_VISIBILITY;

/** Pages that aren't listed here are open to everybody who is signed in. */
const RESTRICTED_PAGES: Record<string, MenuKey> = {
  "/my-team": "myTeam",
  "/team-chat": "teamChat",
  "/transfers": "transfers",
};

export function canAccessMenu(userType: PersonType | undefined, menuKey?: MenuKey): boolean {
  return !menuKey || MENU_VISIBILITY[menuKey].some((type) => type === userType);
}

export function canAccessRoute(userType: PersonType | undefined, path: string): boolean {
  // The router ignores case.
  const [, firstSegment] = path.toLowerCase().split("/");
  return canAccessMenu(userType, RESTRICTED_PAGES[`/${firstSegment}`]);
}
