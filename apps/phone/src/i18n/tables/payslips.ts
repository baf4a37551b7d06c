import type { Translation } from "../table";

export const en = {
  hello: "Hello, {name}",
  takeHome: "{month} take-home pay",
  viewPayslip: "View payslip",
} as const;

export const tr: Translation<typeof en> = {
  hello: "Merhaba, {name}",
  takeHome: "{month} net maaşı",
  viewPayslip: "Bordroyu gör",
};
