const POUNDS = new Intl.NumberFormat("en-GB", {
  style: "currency",
  currency: "GBP",
  signDisplay: "negative",
});

/** Stands where a figure or a date is missing. */
export const NO_VALUE = "—";

/** "£1,234.50", in both languages. */
export function formatMoney(pounds: number | null | undefined): string {
  return typeof pounds === "number" && Number.isFinite(pounds) ? POUNDS.format(pounds) : NO_VALUE;
}

export function formatPence(pence: number | null | undefined): string {
  return formatMoney(typeof pence === "number" ? pence / 100 : pence);
}
