/**
 * Holds the English texts of the client's frame: error page, menus, sidebar and company banners.
 * Code reaches a text by its dotted path, such as "routerError.title", so renaming a key breaks
 * its callers. The names in braces, as in "{used} of {total}", are places for values and must keep
 * their spelling. Browser tests find controls by these labels too.
 */
export const en = {
  routerError: {
    title: "This page could not be shown",
    message: "Something went wrong in Quorvex. Everything that you have saved is safe.",
    reload: "Reload",
    home: "Go to the dashboard",
  },
  lostCompany: {
    owner: "This company is no longer with your office",
    member: "This company isn’t assigned to you",
  },
  navigation: {
    dashboard: "Dashboard",
    companies: "Companies",
    requests: "Requests",
    transfers: "Transfers",
    myteam: "My team",
    teamchat: "Team chat",
    tools: "Tools",
    modules: "Modules",
    guide: "Guide",
    support: "Support",
    settings: "Settings",
  },
  sidebar: {
    main: "Main menu",
    myModules: "My modules",
    collapse: "Collapse the menu",
    expand: "Expand the menu",
    account: "Account",
    signOut: "Sign out",
    language: "Language",
    darkTheme: "Dark theme",
    storage: "Storage",
    storageUsed: "{used} of {total}",
  },
  layout: {
    skip: "Skip to the page",
    version: "Version 1.0",
  },
  companyTransfer: {
    errors: {
      COMPANY_TRANSFERRING:
        "A company is being moved to another agent. Changes to it are paused for a moment.",
    },
  },
} as const;
