/*
 * Lays out Part 1A of a P45 from one `P45Data` object. The header and `P45TopBoxes` fill the upper
 * part of the sheet, two local components add boxes 8 to 11 on the left and 12 to 13 on the right,
 * and fixed notes and a footer close it. Fields are placed by explicit coordinates rather than by
 * text flow, so a change to one item does not push the others along. Nothing is calculated here:
 * amounts pass through `gbp`, joined texts through `joinParts`, and the other values go to the
 * shared field components as they are.
 */
import type { P45Data } from "@quorvex/contracts/p45";
import { joinParts } from "../../lib/formats.ts";
import { gbp } from "../../lib/pForms.ts";
import { FormFooter, GENDER_LABEL, Note, Postcode, WORKS_NUMBER_LABEL } from "./p45/groups.tsx";
import { P45Header } from "./p45/P45Header.tsx";
import { P45TopBoxes } from "./p45/P45TopBoxes.tsx";
import {
  AddressBox,
  BoxTitle,
  Check,
  DateRow,
  FieldBox,
  Frame,
  Lab,
  MoneyRow,
  P45Page,
} from "./p45/shared.tsx";

/**
 * Fills the left column. Each box is a title plus separately placed labels and fields, so moving a
 * box means shifting all of its coordinates: box 10 has its title at 208.139, its ticks at 214.139
 * and their labels at 215.5. The totals are passed on as they stand, with no fallback to the
 * amounts of box 7. A gender other than "M" or "F" leaves both ticks off.
 */
function EmploymentBoxes({ data }: { data: P45Data }) {
  return (
    <>
      <BoxTitle n={8} left={15} top={144.771} labelTop={144.5} width={78}>
        This employment pay and tax. If no entry here, the amounts are those shown at box 7.
      </BoxTitle>
      <Lab left={22} top={153.5}>
        Total pay in this employment
      </Lab>
      <MoneyRow left={22} top={159.097} value={gbp(data.thisEmployment.totalPay)} />
      <Lab left={22} top={166.2}>
        Total tax in this employment
      </Lab>
      <MoneyRow left={22} top={171.797} value={gbp(data.thisEmployment.totalTax)} />

      <BoxTitle n={9} left={15} top={181.787} labelTop={181.5} width={78}>
        {WORKS_NUMBER_LABEL}
      </BoxTitle>
      <FieldBox
        left={22}
        top={191.203}
        width={76.5}
        height={12}
        value={joinParts(" — ", data.worksNumber, data.department)}
      />

      <BoxTitle n={10} left={15} top={208.139} labelTop={207.9}>
        {GENDER_LABEL}
      </BoxTitle>
      <Lab left={22} top={215.5}>
        Male
      </Lab>
      <Check left={32.994} top={214.139} on={data.gender === "M"} />
      <Lab left={45} top={215.5}>
        Female
      </Lab>
      <Check left={56.994} top={214.139} on={data.gender === "F"} />

      <BoxTitle n={11} left={15} top={225.639} labelTop={225.4}>
        Date of birth DD MM YYYY
      </BoxTitle>
      <DateRow left={22} top={231.055} value={data.dateOfBirth} />
    </>
  );
}

/**
 * Fills the right column. The employer's name is put in front of the address lines and shares
 * their box, which is 24 high against 18 for the employee's address. Postcodes have their own
 * fields and are not added to the lines.
 */
function AddressBoxes({ data }: { data: P45Data }) {
  const { name, addressLines, postcode } = data.employer;
  return (
    <>
      <BoxTitle n={12} left={109} top={144.771} labelTop={144.5}>
        Employee's private address
      </BoxTitle>
      <AddressBox
        left={116.5}
        top={151.325}
        width={76.5}
        height={18}
        lines={data.employeeAddressLines}
      />
      <Postcode labelTop={171.5} top={176.039} value={data.employeePostcode} />

      <BoxTitle n={13} left={109} top={185.597} labelTop={185.3} width={79}>
        I certify that the details entered in items 1 to 11 on this form are correct.
      </BoxTitle>
      <Lab left={116.5} top={195.5}>
        Employer name and address
      </Lab>
      <AddressBox
        left={116.5}
        top={200.347}
        width={76.5}
        height={24}
        lines={[name, ...addressLines]}
      />
      <Postcode labelTop={226.5} top={231.055} value={postcode} />
      <Lab left={116.5} top={239.5}>
        Date DD MM YYYY
      </Lab>
      <DateRow left={116.5} top={243.755} value={data.certificationDate} />
    </>
  );
}

/** The first sheet: the employee's copy. */
export function P45Form({ data }: { data: P45Data }) {
  // The frame runs from 140 to 253 (140 + 113). The lowest field inside it is the certification
  // date at 243.755, and the notes start below it at 256, so a taller frame needs the notes moved
  // down.
  return (
    <P45Page>
      <P45Header
        title1="P45 Part 1A"
        title2="Details of employee leaving work"
        sub="Copy for employee"
      />
      <P45TopBoxes data={data} />
      <Frame top={140} height={113} />
      <EmploymentBoxes data={data} />
      <AddressBoxes data={data} />

      <Note left={13} top={256} textTop={262} heading="To the employee">
        The P45 is in 3 parts. Please keep this part (Part 1A) safe. Copies are not available. You
        might need the information in Part 1A to fill in a tax return if you are sent one. Please
        read the notes in Part 2 that accompany Part 1A.
      </Note>
      <Note left={108} top={256} textTop={262} heading="Universal Credit">
        Universal Credit adapts to changes in your life, such as leaving a job. If you get it,
        report a change in your income in your account: <b>www.gov.uk/sign-in-universal-credit</b>
      </Note>
      <Note left={108} top={274} textTop={279} heading="To the new employer">
        If your new employee gives you this Part 1A, please return it to them. Check Parts 2 and 3
        and transfer the details onto the Payroll record/Deductions Working Sheet.
      </Note>
      <FormFooter top={286} part="1A" identifier={data.identifier} />
    </P45Page>
  );
}
