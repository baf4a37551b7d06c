import { Banner } from "@quorvex/ui/Banner";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { FormGrid } from "@quorvex/ui/Form";
import { Tabs } from "@quorvex/ui/Tabs";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { chooseColumn } from "./core/columnMemory.ts";
import {
  CATEGORIES,
  type Category,
  EMPLOYEE_IMPORT_FIELDS,
  type Matches,
  NO_COLUMN,
} from "./core/fields.ts";
import type { ImportTable } from "./core/table.ts";
import { hasNames } from "./core/matchedTable.ts";
import { unusedHeaders } from "./core/unreadCells.ts";
import { texts } from "./texts.ts";

interface Props {
  table: ImportTable;
  matches: Matches;
  onChange: (matches: Matches) => void;
}

type Group = Category | "all";

function fieldsOf(group: Group) {
  const categories = group === "all" ? CATEGORIES : [group];
  return categories.flatMap((name) =>
    EMPLOYEE_IMPORT_FIELDS.filter(({ category }) => category === name),
  );
}

export function MappingStep({ table, matches, onChange }: Props) {
  const t = useT(texts);
  const [group, setGroup] = useState<Group>("all");
  const { headers } = table;
  const unused = unusedHeaders({ ...table, matches });
  const options = [
    { value: NO_COLUMN, label: t("importWizard.noColumn") },
    ...headers.map((header) => ({ value: header, label: header })),
  ];
  const tabs = (["all", ...CATEGORIES] as const).map((value) => ({
    value,
    label: t(`employeeImport.categories.${value}`),
    count: fieldsOf(value).filter(({ key }) => (matches[key] ?? NO_COLUMN) !== NO_COLUMN).length,
  }));

  return (
    <>
      {!hasNames({ ...table, matches }) && (
        <Banner tone="danger">{t("importWizard.chooseNames")}</Banner>
      )}
      <p className="text-muted">
        {unused.length > 0
          ? t("importWizard.unusedColumns", { columns: unused.join(", ") })
          : t("importWizard.allColumnsUsed")}
      </p>
      <Tabs label={t("importWizard.steps.mapping")} tabs={tabs} value={group} onChange={setGroup}>
        <FormGrid columns={3}>
          {fieldsOf(group).map(({ key }) => (
            <CustomSelect
              key={key}
              compact
              label={t(`employeeImport.fields.${key}`)}
              help={t.find(`employeeImport.help.${key}`)}
              placeholder={t("importWizard.selectColumn")}
              unnamedLabel={t("importWizard.unnamedOption")}
              options={options}
              value={matches[key]}
              onChange={(header) => onChange(chooseColumn(matches, key, header))}
            />
          ))}
        </FormGrid>
      </Tabs>
    </>
  );
}
