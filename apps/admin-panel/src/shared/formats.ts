/** Dates follow the browser's locale; money is always British. A missing value shows as a dash. */
export const NONE = "—";

const POUNDS = new Intl.NumberFormat("en-GB", { style: "currency", currency: "GBP" });

export const formatMoney = (pounds: number | null): string =>
  pounds === null ? NONE : POUNDS.format(pounds);

export const formatDate = (instant: string | null | undefined): string =>
  instant ? new Date(instant).toLocaleDateString() : NONE;

export const formatDateTime = (instant: string | null | undefined): string =>
  instant ? new Date(instant).toLocaleString() : NONE;
