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

type Section = [name: "company" | "tax" | "contact", tiles: (Tile & { field: TileField })[]];

function sectionsOf(company: CompanyRecord, t: T, companyT: CompanyT): Section[] {
  const stored = <Field extends CompanyField>(field: Field) => ({
    field,
    label: fieldLabel(field, companyT),
    editValue: storedText(company[field]),
  });
  const { establishmentDate } = company;
  return [
    [
      "company",
      [
        stored("companyName"),
        {
          ...stored("companyType"),
          shown: typeText(company, companyT),
          options: typeOptions(companyT),
        },
        stored("companyNo"),
        {
          ...stored("establishmentDate"),
          editValue: establishmentDate ? formatDate(establishmentDate) : "",
        },
      ],
    ],
    [
      "tax",
      [
        {
          field: "payeReference",
          label: companyT("companyCard.payeReference"),
          editValue: payeReferenceOf(company),
        },
        stored("accountOfficeReference"),
        stored("utrNumber"),
        { ...stored("taxNumber"), field: "taxId" },
        { ...stored("taxYear"), options: taxYearOptions(company.taxYear, companyT) },
      ],
    ],
    [
      "contact",
      [
        stored("companyTelephone"),
        stored("companyEmail"),
        {
          field: "companyWebsites",
          label: t("companyDetails.website"),
          editValue: storedText(company.companyWebsites),
        },
        { ...stored("companyFullAddress"), multiline: true },
        stored("companyCity"),
        stored("companyPostcode"),
      ],
    ],
  ];
}

type Props = { company: CompanyRecord; onSave: (patch: CompanyPatch) => unknown };

export function CompanyFieldCards({ company, onSave }: Props) {
  const t = useT(texts);
  const companyT = useT(companyTexts);
  const copier = useCopied();
  const canEdit = company.status === "active";
  function save({ field, editValue }: Tile & { field: TileField }, text: string) {
    const patch = changedValues(fieldPatch(field, text) ?? {}, fieldPatch(field, editValue) ?? {}, [
      PAYE_REFERENCE,
    ]);
    if (Object.keys(patch).length > 0) void onSave(patch);
  }
  return sectionsOf(company, t, companyT).map(([name, tiles]) => (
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
        {tiles.map((tile) => (
          <FieldTile
            key={tile.field}
            tile={tile}
            copier={copier}
            onSave={canEdit ? (text) => save(tile, text) : undefined}
          />
        ))}
      </dl>
    </Card>
  ));
}
