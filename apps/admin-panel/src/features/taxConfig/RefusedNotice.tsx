import { Banner } from "@quorvex/ui/Banner";

/** Says that the payroll ignores a document, because of the value at `path`. */
export function RefusedNotice({ path }: { path: string | null | undefined }) {
  if (!path) return null;
  return (
    <Banner tone="danger" title="The payroll won't use this document">
      <code>{path}</code> is missing or not an acceptable value. While this document is active, pay
      is calculated with the built-in rates of its year, and a year without built-in rates can't be
      paid.
    </Banner>
  );
}
