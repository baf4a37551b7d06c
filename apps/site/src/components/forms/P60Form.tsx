import type { P60Data } from "@quorvex/contracts/p60";
import { gbp, gbpWhole } from "../../lib/pForms.ts";
import { HmrcLogo } from "./HmrcLogo.tsx";
import { EmployeeNote } from "./p60/EmployeeNote.tsx";
import { NationalInsurance } from "./p60/NationalInsurance.tsx";
import { PayAndTax } from "./p60/PayAndTax.tsx";
import { AddressBox, Labelled, Money, Panel, WhiteBox, WholeMoney } from "./p60/primitives.tsx";

const STATUTORY_PAYMENTS = [
  ["maternity", "Statutory Maternity Pay"],
  ["paternity", "Statutory Paternity Pay"],
  ["sharedParental", "Statutory Shared Parental Pay"],
  ["adoption", "Statutory Adoption Pay"],
  ["parentalBereavement", "Statutory Parental Bereavement Pay"],
  ["neonatalCare", "Statutory Neonatal Care Pay"],
] as const;

const COLUMN = { display: "flex", flexDirection: "column", gap: 6 } as const;
const PAGE = {
  ...COLUMN,
  width: "210mm",
  height: "297mm",
  margin: "0 auto",
  padding: "8mm",
  fontFamily: "Arial, Helvetica, sans-serif",
  lineHeight: 1.2,
};

function Title({ taxYearTo, isEP60 }: P60Data) {
  return (
    <div style={{ display: "flex", justifyContent: "space-between", alignItems: "flex-start" }}>
      <HmrcLogo />
      <div style={{ textAlign: "right" }}>
        <div style={{ fontSize: 23, fontWeight: 700 }}>P60 End of Year Certificate</div>
        <div style={{ fontSize: 15 }}>
          Tax year to <b>{taxYearTo}</b>
        </div>
        {isEP60 && <div style={{ fontSize: "10pt" }}>This is a printed copy of an eP60</div>}
      </div>
    </div>
  );
}

function EmployeeDetails({ employee }: P60Data) {
  return (
    <Panel title="Employee's details" columns="1fr 1fr">
      <Labelled label="Surname">
        <WhiteBox value={employee.surname} />
      </Labelled>
      <Labelled label="Forenames or initials">
        <WhiteBox value={employee.forenames} />
      </Labelled>
      <Labelled label="National Insurance number">
        <WhiteBox value={employee.niNumber} mono />
      </Labelled>
      <Labelled label="Works/payroll number">
        <WhiteBox value={employee.payrollNumber} />
      </Labelled>
    </Panel>
  );
}

function OtherDetails({ loans, toEmployee, employer, employerPayeRef }: P60Data) {
  return (
    <Panel title="Other details" columns="1fr 1fr" style={{ flex: 1 }}>
      <Labelled label="Student Loan deductions in this employment (whole £s only)">
        <WholeMoney value={gbpWhole(loans.studentLoan)} />
      </Labelled>
      <Labelled label="Postgraduate Loan deductions in this employment (whole £s only)">
        <WholeMoney value={gbpWhole(loans.postgraduateLoan)} />
      </Labelled>
      <Labelled label="To employee">
        <AddressBox {...toEmployee} />
      </Labelled>
      <Labelled label="Your employer's full name and address (including postcode)">
        <AddressBox {...employer} />
      </Labelled>
      <div />
      <Labelled label="Employer PAYE reference">
        <WhiteBox value={employerPayeRef} />
      </Labelled>
    </Panel>
  );
}

/** HMRC's substitute single-sheet P60. */
export function P60Form({ data }: { data: P60Data }) {
  const endYear = Number(/\d{4}/u.exec(data.taxYearTo)?.[0]);
  const years = endYear ? `${endYear - 1} to ${endYear}` : "";
  return (
    <div lang="en" className="paper pform-p60" style={PAGE}>
      <Title {...data} />
      <div
        style={{ flex: 1, display: "grid", gridTemplateColumns: "160px minmax(0, 1fr)", gap: 8 }}
      >
        <EmployeeNote endYear={endYear} />
        <div style={COLUMN}>
          <EmployeeDetails {...data} />
          <PayAndTax pay={data.pay} />
          <NationalInsurance nic={data.nic} />
          <Panel
            title="Statutory payments"
            detail="included in the pay 'In this employment' figure above"
            columns="1fr 1fr 1fr"
          >
            {STATUTORY_PAYMENTS.map(([key, label]) => (
              <Labelled key={key} label={label}>
                <Money value={gbp(data.statutory[key])} />
              </Labelled>
            ))}
          </Panel>
          <OtherDetails {...data} />
        </div>
      </div>
      <div
        style={{ display: "flex", justifyContent: "space-between", fontSize: 11, fontWeight: 700 }}
      >
        <span>{`P60(${years})(Substitute)(${data.identifier})`}</span>
        <span>Do not destroy</span>
      </div>
    </div>
  );
}
