export const en = {
  presence: {
    title: "Who is online",
    badge: "{count} online",
    self: "You",
    notConnected: "Not connected",
  },
} as const;
