import type { CompanyDetails } from "@quorvex/contracts/company";

export type CompanyPatch = CompanyDetails<string>;
export type TileField =
  | Exclude<keyof CompanyPatch, "payeReference1" | "payeReference2" | "taxNumber">
  | "payeReference"
  | "taxId";

/** What an edited tile saves. */
export function fieldPatch(field: TileField, text: string): CompanyPatch {
  if (field === "payeReference") {
    const [payeReference1 = "", payeReference2 = ""] = text.split("/").map((piece) => piece.trim());
    return { payeReference1, payeReference2 };
  }
  return { [field === "taxId" ? "taxNumber" : field]: text };
}
