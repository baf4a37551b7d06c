/**
 * Holds the English texts of the modules feature and, through its type, sets the shape that the
 * Turkish texts are checked against. The keys under items are also data: moduleText looks a
 * module's key up there, and a key without an entry falls back to the texts sent with the module.
 * Renaming one therefore changes what is shown and not just where it is stored. Words in braces
 * are filled in by the caller, so with 2 of 5 modules on, activeCount reads "2 of 5 on".
 */
export const en = {
  modulesPage: {
    title: "Modules",
    description:
      "Switch on the work areas that you use. They appear in your menu only, and switching one off keeps its data.",
    activeCount: "{active} of {total} on",
    on: "On",
    off: "Off",
    open: "Open {name}",
    switchedOn: "{name} is switched on",
    switchedOff: "{name} is switched off",
    turnedOff: "This module is switched off. Switch it on here to use it.",
    emptyTitle: "No modules",
    emptyText: "No optional work areas are available for your account.",
    items: {
      note: {
        name: "Notes",
        description: "Keep what a client told you where you will find it on payday.",
        features: ["For you, a company or an employee", "Reminders", "Search"],
      },
      task: {
        name: "Tasks",
        description: "Plan the work of the office and see who is doing what.",
        features: [
          "Create and assign tasks",
          "Due dates and priorities",
          "Comments that tag team members",
        ],
      },
      document: {
        name: "Documents",
        description: "Write letters and contracts, filled in from your records.",
        features: ["Editor with templates", "Shared library", "Share with your team or by link"],
      },
      calendar: {
        name: "Calendar",
        description: "Keep track of meetings and the dates that matter to clients.",
        features: ["Month, week and day views", "Events for a company", "Notes on an event"],
      },
      files: {
        name: "Files",
        description: "Store and share the files of companies and employees.",
        features: [
          "General files, documents and payslips",
          "Company and employee folders",
          "Sharing and storage quota",
        ],
      },
    },
  },
} as const;
