import { ORANGE } from "./primitives.tsx";

/** Tax credits have ended, and HMRC's wording leaves them out from 2026-27 on. */
const FIRST_YEAR_WITHOUT_TAX_CREDITS = 2027;

export function EmployeeNote({ endYear }: { endYear: number }) {
  const claim =
    endYear >= FIRST_YEAR_WITHOUT_TAX_CREDITS
      ? "make a claim for Universal Credit or Pension Credit"
      : "make a claim for tax credits and Universal Credit, or to renew your claim";
  return (
    <aside
      style={{
        display: "flex",
        flexDirection: "column",
        gap: 10,
        padding: 10,
        border: `1px solid ${ORANGE}`,
        fontSize: 10.5,
        lineHeight: 1.4,
      }}
    >
      <h2 style={{ fontSize: 13, fontWeight: 700 }}>To the employee</h2>
      <p>
        <b>
          Please keep this certificate in a safe place as you will need it if you have to fill in a
          tax return.
        </b>{" "}
        You also need it to {claim}.
      </p>
      <p>
        It also helps you check that your employer is using the correct National Insurance number
        and deducting the right rate of National Insurance contributions.
      </p>
      <p>
        <b>
          By law you are required to tell HM Revenue and Customs about any income that is not fully
          taxed, even if you are not sent a tax return.
        </b>
      </p>
      <p>HM Revenue and Customs</p>
      <p>The figures marked ★ should be used for your tax return, if you get one.</p>
      <h2 style={{ marginTop: "auto", fontSize: 13, fontWeight: 700 }}>
        Certificate by Employer/Paying Office
      </h2>
      <p>
        This form shows your total pay for Income Tax purposes in this employment for the year. Any
        overtime, bonus, commission, Statutory Sick Pay or other statutory payment is included.
      </p>
    </aside>
  );
}
