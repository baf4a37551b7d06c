import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type { ColumnMapping, MappedPerson } from "@quorvex/contracts/hoursImport";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { Combobox } from "@quorvex/ui/Combobox";
import { Table } from "@quorvex/ui/Table";
import { useT } from "../../shared/i18n/language.tsx";
import { answersTo, withPerson } from "./peopleOfNames.ts";
import { texts } from "./texts.ts";

const NOBODY = "nobody";
/** More than that are a list of its own, so that the columns below stay near. */
const MAX_HEIGHT_PX = 420;
const MOST_RENDERED = 100;

interface Props {
  inFile: PeopleInFile;
  mapping: ColumnMapping;
  onChange: (mapping: ColumnMapping) => void;
}

/** The names of a file without payroll IDs, each with the employee who is paid the hours. */
export function PeopleTable({ inFile: { names, employees }, mapping, onChange }: Props) {
  const t = useT(texts);
  const people = answersTo(names, mapping);
  const open = people.filter(({ employeeId }) => employeeId === null).length;
  const options = [
    { value: NOBODY, label: t("timesheetImport.people.nobody") },
    ...employees.map(({ employeeId, name, payrollId, hasLeft }) => ({
      value: employeeId,
      label: [name, payrollId, hasLeft && t("timesheetImport.people.hasLeft")]
        .filter(Boolean)
        .join(" · "),
    })),
  ];
  function employeeCell(person: MappedPerson) {
    const other = people.find(({ name, employeeId }) => {
      return employeeId !== null && employeeId === person.employeeId && name !== person.name;
    });
    return (
      <Combobox
        hideLabel
        size="sm"
        label={person.name}
        placeholder={t("timesheetImport.people.nobody")}
        options={options}
        value={person.employeeId ?? ""}
        hint={
          other && (
            <span className="text-warning">
              {t("timesheetImport.people.twice", { name: other.name })}
            </span>
          )
        }
        onChange={(value) => {
          const employeeId = value === NOBODY || value === "" ? null : value;
          onChange(withPerson(mapping, { name: person.name, employeeId }));
        }}
      />
    );
  }
  return (
    <Card
      flush
      title={t("timesheetImport.people.title")}
      description={t("timesheetImport.people.text")}
      actions={
        open > 0 && (
          <Badge tone="warning">{t("timesheetImport.people.open", { count: open })}</Badge>
        )
      }
    >
      <Table
        label={t("timesheetImport.people.title")}
        maxHeight={MAX_HEIGHT_PX}
        virtual={names.length > MOST_RENDERED}
        rows={people}
        rowKey={({ name }) => name}
        columns={[
          {
            key: "name",
            header: t("timesheetImport.people.name"),
            className: "font-medium",
            cell: ({ name }) => name,
          },
          {
            key: "employee",
            header: t("timesheetImport.preview.employee"),
            width: 480,
            cell: employeeCell,
          },
        ]}
      />
    </Card>
  );
}
