/**
 * Holds the English chat texts as one nested object, whose type is also what the Turkish texts are
 * declared against. A text is found by its keys joined with dots, such as `chat.you`, and names in
 * braces are places for values. Entries with `one` and `other` differ by number: one link reads
 * "Shared a link", three read "Shared 3 links". The keys under `serverErrors` are error codes,
 * which `chatErrorText` looks up; a code without an entry gets the general failure text. The
 * browser test finds the notice by its wording, so changing that text means changing the test.
 */
export const en = {
  "navigation": {
    "teamchat": "Team chat"
  },
  "chat": {
    "title": "Chat",
    "open": "Open or close the chat",
    "close": "Close the chat",
    "expand": "Open the full page",
    "unavailable": "Chat is for a bureau's owner and its active team members",
    "side": "Whom to chat with",
    "colleagues": "Colleagues",
    "team": "Whole team",
    "about": {
      "team": "Everyone in the office",
      "direct": "Only the two of you"
    },
    "you": "You",
    "formerMember": "Former member",
    "choose": "Choose a conversation",
    "start": "Start a conversation",
    "search": "Search messages",
    "noResults": "No message matches",
    "noMessages": "No messages yet",
    "messages": "Messages",
    "message": "Message",
    "placeholder": "Write a message",
    "older": "Show older messages",
    "newer": "Show newer messages",
    "typing": {
      "one": "{names} is typing…",
      "other": "{names} are typing…"
    },
    "seen": "Seen",
    "seenBy": "Seen by {count}",
    "sending": "Sending…",
    "notSent": "Not sent.",
    "edited": "Edited",
    "deleted": "Message deleted",
    "messageActions": "Actions for this message",
    "editTitle": "Edit message",
    "deleteTitle": "Delete this message for everyone?",
    "tooLong": "A message can have up to {n} characters.",
    "linksOnly": {
      "one": "Shared a link",
      "other": "Shared {count} links"
    },
    "notifTitleTeam": "{name} to the team",
    "ref": {
      "add": "Link a company or an employee",
      "company": "Company",
      "employee": "Employee",
      "search": "Search by name",
      "none": "Nothing matches",
      "remove": "Remove the link",
      "locked": "no access",
      "moved": "transferred",
      "missing": "deleted",
      "lockedHint": "This company isn't assigned to you.",
      "lockedHintEmployee": "This employee's company isn't assigned to you.",
      "movedHint": "The company has moved to another agent.",
      "missingHint": "This record no longer exists."
    },
    "clients": {
      "title": "Clients",
      "client_employee": "Employee",
      "client_employer": "Employer",
      "colleague": "A colleague",
      "showArchived": "Archived chats",
      "none": "No chats with this company",
      "noneText": "A chat appears here when the employer or an employee writes from the phone app.",
      "notice": "New message from a client",
      "noticeBody": "Open the chat and choose Clients to answer.",
      "sendFailed": "The message couldn't be sent"
    }
  },
  "serverErrors": {
    "CHAT_ARCHIVED": "This chat is archived and can only be read.",
    "CHAT_EDIT_WINDOW_PASSED": "A message can be changed for 15 minutes after it is sent.",
    "CHAT_MESSAGE_DELETED": "This message has been deleted.",
    "CHAT_NOT_AVAILABLE": "Chat isn't available for your account.",
    "CHAT_NOT_FOUND": "This conversation no longer exists.",
    "CHAT_PEER_INACTIVE": "This person has left the team, so you can't write to them.",
    "CHAT_RATE_LIMITED": "You are sending too quickly. Wait a moment.",
    "CHAT_REF_FORBIDDEN": "You can only link records that you can see.",
    "CHAT_TEXT_INVALID": "The message holds characters that can't be sent.",
    "CHAT_TEXT_REQUIRED": "Write a message first.",
    "CHAT_TEXT_TOO_LONG": "The message is too long."
  }
} as const;
