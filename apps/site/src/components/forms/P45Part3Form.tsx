/*
 * Lays out Part 3 of a P45 from two sources. `data` holds the leaver's details and feeds the top
 * boxes, boxes 15 to 17 and the footer, while `part3` holds the new employer's entries and feeds
 * boxes 8 to 14 and the declaration. Three local components each cover one region: the left
 * column, the upper right and the lower right. Box numbers from 8 on mean something else than on
 * Part 1A; gender, for example, is box 10 there and box 16 here.
 */
import type { P45Data } from "@quorvex/contracts/p45";
import { joinParts } from "../../lib/formats.ts";
import { gbp, type P45Part3Extra } from "../../lib/pForms.ts";
import {
  FormFooter,
  GENDER_LABEL,
  PayeReference,
  Postcode,
  WEEK_1_LABEL,
  WORKS_NUMBER_LABEL,
} from "./p45/groups.tsx";
import { P45Header } from "./p45/P45Header.tsx";
import { P45TopBoxes } from "./p45/P45TopBoxes.tsx";
import {
  AddressBox,
  BoxTitle,
  Check,
  DateRow,
  FieldBox,
  Frame,
  INK,
  Lab,
  MoneyRow,
  P45Page,
  TEAL,
} from "./p45/shared.tsx";

/**
 * Fills the left column with the new employer's entries. Box 11 prints "P" when
 * `notPaidBeforeApril5` is set and an empty string otherwise. Boxes 12 and 13 apply only when a
 * value differs from box 6 or 7, but no comparison happens here: whatever `part3` holds is
 * printed. The PAYE reference takes three heights, because its labels, its fields and the slash
 * between them are placed separately.
 */
function NewEmploymentBoxes({ part3 }: { part3: P45Part3Extra }) {
  return (
    <>
      <BoxTitle n={8} left={15} top={150} labelTop={149.7}>
        New employer PAYE reference
      </BoxTitle>
      <PayeReference
        tops={{ labels: 154.5, fields: 158.5, slash: 158.1 }}
        value={part3.newEmployerPayeRef}
      />

      <BoxTitle n={9} left={15} top={170} labelTop={169.7}>
        Date new employment started DD MM YYYY
      </BoxTitle>
      <DateRow left={22} top={174.5} value={part3.startDate} />

      <BoxTitle n={10} left={15} top={186} labelTop={185.7} width={76}>
        {WORKS_NUMBER_LABEL}
      </BoxTitle>
      <FieldBox
        left={22}
        top={194}
        width={76.5}
        height={7}
        value={joinParts(" — ", part3.worksNumber, part3.department)}
      />

      <BoxTitle n={11} left={15} top={206} labelTop={205.7} width={64}>
        Enter 'P' here if employee will not be paid by you between the date employment began and the
        next 5 April.
      </BoxTitle>
      <FieldBox left={92} top={206} width={7} value={part3.notPaidBeforeApril5 ? "P" : ""} />

      <BoxTitle n={12} left={15} top={220} labelTop={219.7}>
        Enter tax code in use if different to the tax code at box 6.
      </BoxTitle>
      <FieldBox left={22} top={224.5} width={43} value={part3.taxCodeInUse} />
      <Lab left={22} top={232} size={8}>
        {WEEK_1_LABEL}
      </Lab>
      <Lab left={22} top={237}>
        Week 1/month 1
      </Lab>
      <Check left={47} top={236.5} on={part3.taxCodeWeekMonth1} />

      <BoxTitle n={13} left={15} top={246} labelTop={245.7} width={76} size={8}>
        If the tax figure you are entering on Payroll record/Deductions Working Sheet differs from
        box 7 please enter the figure here.
      </BoxTitle>
      <MoneyRow left={22} top={260} value={gbp(part3.taxFigureDiffers)} />

      <BoxTitle n={14} left={15} top={270} labelTop={269.7}>
        New employee's job title or job description
      </BoxTitle>
      <FieldBox left={22} top={274} width={76.5} value={part3.jobTitle} />
    </>
  );
}

/**
 * Repeats the employee's address, gender and date of birth from `data`, the same values that Part
 * 1A prints in boxes 12, 10 and 11. The two sheets have separate coordinates, so a layout change
 * on one does not carry over to the other. As there, a gender other than "M" or "F" ticks nothing.
 */
function LeaverBoxes({ data }: { data: P45Data }) {
  return (
    <>
      <BoxTitle n={15} left={109} top={150} labelTop={149.7}>
        Employee's private address
      </BoxTitle>
      <AddressBox
        left={116.5}
        top={154.5}
        width={76.5}
        height={18}
        lines={data.employeeAddressLines}
      />
      <Postcode labelTop={174.5} top={179} value={data.employeePostcode} />

      <BoxTitle n={16} left={109} top={191} labelTop={190.7}>
        {GENDER_LABEL}
      </BoxTitle>
      <Lab left={116.5} top={197}>
        Male
      </Lab>
      <Check left={127} top={196.5} on={data.gender === "M"} />
      <Lab left={140} top={197}>
        Female
      </Lab>
      <Check left={152} top={196.5} on={data.gender === "F"} />

      <BoxTitle n={17} left={109} top={208} labelTop={207.7}>
        Date of birth DD MM YYYY
      </BoxTitle>
      <DateRow left={116.5} top={213} value={data.dateOfBirth} />
    </>
  );
}

/**
 * Sits under box 17 in the right column and has no box number. The employer here is
 * `part3.newEmployer`, not the `data.employer` whom the leaver worked for. The name becomes the
 * first address line, and the postcode goes into its own field.
 */
function Declaration({ part3 }: { part3: P45Part3Extra }) {
  const { name, addressLines, postcode } = part3.newEmployer;
  return (
    <>
      <Lab left={109} top={225} size={9.5} bold colour={TEAL}>
        Declaration
      </Lab>
      <Lab left={116.5} top={230.5} width={79} size={8}>
        I have prepared a Payroll record/Deductions Working Sheet in accordance with the details
        above.
      </Lab>
      <Lab left={116.5} top={238.5} size={8}>
        Employer name and address
      </Lab>
      <AddressBox
        left={116.5}
        top={242.5}
        width={76.5}
        height={16}
        lines={[name, ...addressLines]}
      />
      <Postcode labelTop={260.5} top={264.5} size={8} value={postcode} />
      <Lab left={116.5} top={272} size={8}>
        Date DD MM YYYY
      </Lab>
      <DateRow left={116.5} top={276} value={part3.declarationDate} />
    </>
  );
}

/** The third sheet, which the new employer completes. */
export function P45Part3Form({ data, part3 }: { data: P45Data; part3: P45Part3Extra }) {
  // The frame spans 140 to 283 (140 + 143) and has to hold the lowest fields, the job title at 274
  // and the declaration date at 276; the footer follows at 289. The introductory label is teal as
  // a whole, so the inner span sets the ink colour again for the sentence after the bold words.
  return (
    <P45Page>
      <P45Header
        title1="P45 Part 3"
        title2="New employee details"
        sub="For completion by new employer"
        capitalsNote
      />
      <P45TopBoxes data={data} />
      <Frame top={140} height={143} />
      <Lab left={15} top={144} width={180} size={9} colour={TEAL}>
        <b>To the new employer</b>{" "}
        <span style={{ color: INK }}>
          You will need these details to complete your Full Payment Submission.
        </span>
      </Lab>
      <NewEmploymentBoxes part3={part3} />
      <LeaverBoxes data={data} />
      <Declaration part3={part3} />
      <FormFooter top={289} part="3" identifier={data.identifier} />
    </P45Page>
  );
}
