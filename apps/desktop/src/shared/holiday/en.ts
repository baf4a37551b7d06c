export const en = {
  withoutDays: "Holiday pay without days was paid up to {date}. “Taken so far” leaves it out.",
  takenElsewhere: "Holiday taken under the previous software, up to {date}, isn't counted here.",
  dueSince: "For the time since then, {days} days are due.",
  fewerDays: {
    one: "The record has {record} days of holiday a year, but for {count} day a week the law gives {legal}. If no more was agreed, correct the record.",
    other:
      "The record has {record} days of holiday a year, but for {count} days a week the law gives {legal}. If no more was agreed, correct the record.",
  },
} as const;
