import type { Translation } from "../table";

export const en = {
  tabHome: "Home",
  tabPayruns: "Pay runs",
  tabPayments: "Payments",
  tabEmployees: "Employees",
  tabMore: "More",
} as const;

export const tr: Translation<typeof en> = {
  tabHome: "Ana sayfa",
  tabPayruns: "Bordrolar",
  tabPayments: "Ödemeler",
  tabEmployees: "Çalışanlar",
  tabMore: "Diğer",
};
