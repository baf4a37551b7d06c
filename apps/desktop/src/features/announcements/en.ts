/**
 * English announcement texts; their literal type is what translations follow.
 */
export const en = {
  announcements: {
    title: "Announcements",
    urgent: "Urgent",
    important: "Important",
    more: "{n} more",
    open: "Open",
    readIt: "I've read it",
  },
} as const;
