/*
 * Lays out Part 2 of a P45, which is mostly fixed guidance. Only `P45TopBoxes` and the identifier
 * in the footer depend on the data. The top boxes come from the same component and the same
 * `P45Data` type as on the other two sheets, so a change to them shows on all three. Below them
 * the notes stand in two columns, each at its own coordinates.
 */
import type { P45Data } from "@quorvex/contracts/p45";
import { FormFooter, Note } from "./p45/groups.tsx";
import { P45Header } from "./p45/P45Header.tsx";
import { P45TopBoxes } from "./p45/P45TopBoxes.tsx";
import { P45Page } from "./p45/shared.tsx";

/** The second sheet: the new employer's copy. */
export function P45Part2Form({ data }: { data: P45Data }) {
  // The columns start at 13 and 108. `top` places a note and `textTop` its text, so the gap
  // between them must hold the heading: 5 or 6 is enough for the short ones, while the long
  // benefit headings get 9 (147 to 156) and 11 (172 to 183). Notes do not push each other down, so
  // a longer text needs new values for those below it. The `{" "}` before a bold address keeps the
  // space that JSX would drop at the line break.
  return (
    <P45Page>
      <P45Header
        title1="P45 Part 2"
        title2="Details of employee leaving work"
        sub="Copy for new employer"
      />
      <P45TopBoxes data={data} />

      <Note left={13} top={147} textTop={153} heading="To the employee">
        This form is important to you. Take good care of it and keep it safe. Please keep Parts 2
        and 3 of the form together and do not alter them in any way. Copies are not available.
      </Note>
      <Note left={13} top={166} textTop={171} isMinor heading="Going to a new job">
        Give Parts 2 and 3 of this form to your new employer, or you will have tax deducted using
        the emergency code and may pay too much tax. If you do not want your new employer to know
        the details on this form, send it to your HM Revenue and Customs (HMRC) office immediately
        with a letter saying so and giving the name and address of your new employer. HMRC can make
        special arrangements, but you may pay too much tax for a while as a result of this.
      </Note>
      <Note left={13} top={206} textTop={211} isMinor heading="Going abroad">
        If you are going abroad or returning to a country outside the UK, fill in form P85, 'Leaving
        the United Kingdom'. Go to{" "}
        <b>www.gov.uk/guidance/get-your-income-tax-right-if-youre-leaving-the-uk-p85</b>
      </Note>
      <Note left={13} top={231} textTop={236} isMinor heading="Becoming self-employed">
        You must register with HMRC within 3 months of becoming self-employed or you could incur a
        penalty. To register, go to <b>www.gov.uk/register-for-self-assessment</b>
      </Note>

      <Note
        left={108}
        top={147}
        textTop={156}
        isMinor
        heading="Claiming Jobseeker's Allowance or Employment and Support Allowance (ESA)"
      >
        Take this form to your Jobcentre Plus office. They will pay you any tax refund you may be
        entitled to when your claim ends, or at 5 April if this is earlier.
      </Note>
      <Note
        left={108}
        top={172}
        textTop={183}
        isMinor
        heading="Not working and not claiming Jobseeker's Allowance or Employment and Support Allowance (ESA)"
      >
        If you have paid tax and wish to claim a refund, fill in form P50, 'Claiming tax back when
        you have stopped working'. Go to{" "}
        <b>www.gov.uk/guidance/claim-back-income-tax-when-youve-stopped-working-p50</b>
      </Note>
      <Note left={108} top={206} textTop={212} heading="Help">
        If you need more help, go to <b>www.gov.uk/browse/tax</b>
      </Note>
      <Note left={108} top={222} textTop={228} heading="To the new employer">
        Check this form, record the start date and report it to HMRC in the first Full Payment
        Submission for your employee. Prepare a Payroll record/Deductions Working Sheet. Follow the
        instructions at <b>www.gov.uk/payroll-software</b>
        <br />
        Keep Part 2.
      </Note>
      <FormFooter top={291} part="2" identifier={data.identifier} />
    </P45Page>
  );
}
