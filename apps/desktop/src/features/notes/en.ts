export const en = {
  notesModule: {
    page: {
      title: "Notes",
      description:
        "Only you can read your notes. Colleagues see their titles in the activity lists.",
      add: "New note",
      search: "Search notes",
      pageSize: "Notes per page",
      perPage: "{size} per page",
      emptyTitle: "No notes yet",
      emptyText:
        "Keep what a client told you where you will find it on payday, with a reminder if you like.",
      noMatch: "No note matches your search",
    },
    card: {
      actions: "Actions for {title}",
      copyTitle: "Copy title",
      copyText: "Copy text",
      reminder: "Reminder",
    },
    deleteTitle: "Delete this note?",
    added: "Note added",
    deleted: "Note deleted",
    createModal: {
      newTitle: "New note",
      editTitle: "Edit note",
      title: "Title",
      titleRequired: "Enter a title",
      description: "Note",
      employee: "Employee",
      noEmployee: "No particular employee",
      status: {
        label: "Status",
        normal: "Normal",
        important: "Important",
        attention: "Needs attention",
      },
      reminder: {
        enable: "Remind me",
        dateLabel: "Due date",
        dateRequired: "Enter the date to be reminded of",
        offset: "First alert",
        repeat: "Number of alerts",
        summaryPrefix: "You will be alerted at:",
        summaryDeadline: "due",
        offsetOptions: {
          "15m": "15 minutes before",
          "30m": "30 minutes before",
          "1h": "1 hour before",
          "2h": "2 hours before",
          "5h": "5 hours before",
          "12h": "12 hours before",
          "1d": "1 day before",
        },
      },
    },
  },
} as const;
