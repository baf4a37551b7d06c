import type { P45Data } from "@quorvex/contracts/p45";
import { gbp } from "../../../lib/pForms.ts";
import { PayeReference, WEEK_1_LABEL } from "./groups.tsx";
import { BoxTitle, Check, DateRow, FieldBox, Frame, Lab, MoneyRow } from "./shared.tsx";

function EmployeeBoxes({ data }: { data: P45Data }) {
  const field = { left: 22, width: 76.5 };
  return (
    <>
      <BoxTitle n={1} left={15} top={38.876} labelTop={38.6}>
        Employer PAYE reference
      </BoxTitle>
      <PayeReference
        tops={{ labels: 44.5, fields: 49.039, slash: 48.6 }}
        value={data.employerPayeRef}
      />

      <BoxTitle n={2} left={15} top={60.376} labelTop={60.1}>
        Employee's National Insurance number
      </BoxTitle>
      <FieldBox {...field} top={65.981} value={data.niNumber} mono />

      <BoxTitle n={3} left={15} top={77.376} labelTop={77.1}>
        Title - enter MR, MRS, MISS, MS or other title
      </BoxTitle>
      <FieldBox {...field} top={82.897} value={data.title} />
      <Lab left={22} top={90.3}>
        Surname or family name
      </Lab>
      <FieldBox {...field} top={95.597} value={data.surname} />
      <Lab left={22} top={103}>
        First name(s)
      </Lab>
      <FieldBox {...field} top={108.297} value={data.firstNames} />

      <BoxTitle n={4} left={15} top={119.876} labelTop={119.6}>
        Leaving date DD MM YYYY
      </BoxTitle>
      <DateRow left={22} top={125.239} value={data.leavingDate} />
    </>
  );
}

/** Box 7 applies to a cumulative tax code only. Otherwise it is empty and greyed out. */
function LastEntries({ data }: { data: P45Data }) {
  const entries = data.weekMonth1 ? {} : data.lastEntries;
  const numberOf = (type: "week" | "month") =>
    entries.periodType === type ? entries.periodNumber : undefined;
  return (
    <>
      <BoxTitle n={7} left={109} top={85.376} labelTop={85} width={79}>
        Last entries on Payroll record/Deductions Working Sheet.{" "}
        <b>Complete only if tax code is cumulative.</b> If there is an 'X' at box 6 there will be no
        entries here.
      </BoxTitle>
      <div style={{ opacity: data.weekMonth1 ? 0.45 : 1 }}>
        <Lab left={116.5} top={99.5}>
          Week number
        </Lab>
        <FieldBox left={136.45} top={99.839} width={10} value={numberOf("week")} />
        <Lab left={151} top={99.5}>
          Month number
        </Lab>
        <FieldBox left={172.1} top={99.839} width={10} value={numberOf("month")} />
        <Lab left={116.5} top={111}>
          Total pay to date
        </Lab>
        <MoneyRow left={116.5} top={116.755} value={gbp(entries.totalPayToDate)} />
        <Lab left={116.5} top={123.8}>
          Total tax to date
        </Lab>
        <MoneyRow left={116.5} top={129.455} value={gbp(entries.totalTaxToDate)} />
      </div>
    </>
  );
}

/** Boxes 1 to 7, which are the same on all three sheets. */
export function P45TopBoxes({ data }: { data: P45Data }) {
  return (
    <>
      <Frame top={36} height={104} />
      <EmployeeBoxes data={data} />

      <BoxTitle n={5} left={109} top={38.876} labelTop={38.6}>
        Student Loan deductions
      </BoxTitle>
      <Check left={116.5} top={47} on={data.studentLoanContinue} />
      <Lab left={123} top={48.4}>
        Student Loan deductions to continue
      </Lab>

      <BoxTitle n={6} left={109} top={55.876} labelTop={55.6}>
        Tax code at leaving date
      </BoxTitle>
      <FieldBox left={116.5} top={61.739} width={43} value={data.taxCode} />
      <Lab left={116.5} top={69}>
        {WEEK_1_LABEL}
      </Lab>
      <Lab left={116.5} top={75.2}>
        Week 1/month 1
      </Lab>
      <Check left={142.38} top={74.439} on={data.weekMonth1} />

      <LastEntries data={data} />
    </>
  );
}
