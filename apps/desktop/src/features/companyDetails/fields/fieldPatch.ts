import type { CompanyDetails } from "@quorvex/contracts/company";
import { parseDate } from "@quorvex/rules/rti/dateInput";

export type CompanyPatch = CompanyDetails<string>;
export type TileField =
  | Exclude<keyof CompanyPatch, "payeReference1" | "payeReference2" | "taxNumber">
  | "payeReference"
  | "taxId";

/** What an edited tile saves. Null if there is nothing to send. */
export function fieldPatch(field: TileField, text: string): CompanyPatch | null {
  if (field === "payeReference") {
    const [payeReference1 = "", payeReference2 = ""] = text.split("/").map((piece) => piece.trim());
    return { payeReference1, payeReference2 };
  }
  if (field === "establishmentDate") {
    const establishmentDate = parseDate(text);
    return establishmentDate === null ? null : { establishmentDate };
  }
  return { [field === "taxId" ? "taxNumber" : field]: text };
}
