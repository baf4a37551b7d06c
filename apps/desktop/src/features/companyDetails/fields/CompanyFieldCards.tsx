import { Card } from "@quorvex/ui/Card";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useCopied } from "../../../shared/hooks/useCopied.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import {
  type CompanyField,
  type CompanyRecord,
  fieldLabel,
  PAYE_REFERENCE,
  payeReferenceOf,
  storedText,
  taxYearOptions,
  typeOptions,
  typeText,
} from "../../companies/companyFields.ts";
import { type T as CompanyT, texts as companyTexts } from "../../companies/texts.ts";
import { type T, texts } from "../texts.ts";
import { type CompanyPatch, fieldPatch, type TileField } from "./fieldPatch.ts";
import { FieldTile, type Tile } from "./FieldTile.tsx";

const SECTIONS = ["company", "tax", "contact"] as const;
type Section = (typeof SECTIONS)[number];
type SectionTile = Tile & { section: Section };

/** Complete by its type, and in the order of the page. */
function tilesOf(company: CompanyRecord, t: T, companyT: CompanyT): Record<TileField, SectionTile> {
  const stored = (section: Section, field: CompanyField) => ({
    section,
    label: fieldLabel(field, companyT),
    editValue: storedText(company[field]),
  });
  const { establishmentDate } = company;
  return {
    companyName: stored("company", "companyName"),
    companyType: {
      ...stored("company", "companyType"),
      shown: typeText(company, companyT),
      kind: typeOptions(companyT),
    },
    companyNo: stored("company", "companyNo"),
    establishmentDate: {
      ...stored("company", "establishmentDate"),
      editValue: establishmentDate?.slice(0, 10) ?? "",
      shown: establishmentDate ? formatDate(establishmentDate) : "",
      kind: "day",
    },
    payeReference: {
      section: "tax",
      label: companyT("companyCard.payeReference"),
      editValue: payeReferenceOf(company),
    },
    accountOfficeReference: stored("tax", "accountOfficeReference"),
    utrNumber: stored("tax", "utrNumber"),
    taxId: stored("tax", "taxNumber"),
    taxYear: {
      ...stored("tax", "taxYear"),
      kind: taxYearOptions(company.taxYear, companyT),
    },
    companyTelephone: stored("contact", "companyTelephone"),
    companyEmail: stored("contact", "companyEmail"),
    companyWebsites: {
      section: "contact",
      label: t("companyDetails.website"),
      editValue: storedText(company.companyWebsites),
    },
    companyFullAddress: { ...stored("contact", "companyFullAddress"), kind: "lines" },
    companyCity: stored("contact", "companyCity"),
    companyPostcode: stored("contact", "companyPostcode"),
  };
}

type Props = { company: CompanyRecord; onSave: (patch: CompanyPatch) => Promise<unknown> };

export function CompanyFieldCards({ company, onSave }: Props) {
  const t = useT(texts);
  const companyT = useT(companyTexts);
  const copier = useCopied();
  const canEdit = company.status === "active";
  async function save(field: TileField, { editValue }: Tile, text: string) {
    const patch = changedValues(fieldPatch(field, text), fieldPatch(field, editValue), [
      PAYE_REFERENCE,
    ]);
    if (Object.keys(patch).length > 0) await onSave(patch);
  }
  const tiles = Object.entries(tilesOf(company, t, companyT)) as [TileField, SectionTile][];
  return SECTIONS.map((name) => (
    <Card
      key={name}
      title={t(`companyDetails.sections.${name}`)}
      actions={
        canEdit &&
        name === "company" && (
          <span className="text-xs text-muted">{t("companyDetails.editHint")}</span>
        )
      }
    >
      <dl className="grid gap-x-6 gap-y-3 @md:grid-cols-2">
        {tiles
          .filter(([, { section }]) => section === name)
          .map(([field, tile]) => (
            <FieldTile
              key={field}
              tile={tile}
              // No reference is saved before the company has a type.
              dependsOn={company.companyType}
              copier={copier}
              onSave={canEdit ? (text) => save(field, tile, text) : undefined}
            />
          ))}
      </dl>
    </Card>
  ));
}
