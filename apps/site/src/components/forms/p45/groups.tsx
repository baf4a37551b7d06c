/** Groups of elements that appear in several places on the P45. */
import type { ReactNode } from "react";
import { type At, FieldBox, INK, Lab, TEAL } from "./shared.tsx";

export const WORKS_NUMBER_LABEL = "Works number/Payroll number and Department or branch (if any)";
export const WEEK_1_LABEL = "If week 1 or month 1 applies, enter 'X' in the box below.";
export const GENDER_LABEL = "Gender. Enter 'X' in the appropriate box";

interface PayeReferenceProps {
  tops: { labels: number; fields: number; slash: number };
  value: { office: string; reference: string };
}

export function PayeReference({ tops, value }: PayeReferenceProps) {
  return (
    <>
      <Lab left={22} top={tops.labels} size={7.5}>
        Office number
      </Lab>
      <Lab left={41} top={tops.labels} size={7.5}>
        Reference number
      </Lab>
      <FieldBox left={22} top={tops.fields} width={16} value={value.office} />
      <Lab left={38} top={tops.slash} width={3} size={13} bold>
        <div style={{ textAlign: "center" }}>/</div>
      </Lab>
      <FieldBox left={41} top={tops.fields} width={54} value={value.reference} />
    </>
  );
}

export function Postcode(props: { labelTop: number; top: number; size?: number; value: string }) {
  return (
    <>
      <Lab left={116.5} top={props.labelTop} size={props.size}>
        Postcode
      </Lab>
      <FieldBox left={116.5} top={props.top} width={46} value={props.value} />
    </>
  );
}

interface NoteProps extends At {
  heading: string;
  /** A black subheading instead of a teal heading. */
  isMinor?: boolean;
  textTop: number;
  children: ReactNode;
}

/** One of HMRC's notes, in the left (13) or the right (108) column. */
export function Note({ left, top, heading, isMinor = false, textTop, children }: NoteProps) {
  const column = { left, width: left === 13 ? 88 : 89 };
  return (
    <>
      <Lab {...column} top={top} bold size={isMinor ? 9 : 10.5} colour={isMinor ? INK : TEAL}>
        {heading}
      </Lab>
      <Lab {...column} top={textTop}>
        {children}
      </Lab>
    </>
  );
}

export function FormFooter({
  top,
  part,
  identifier,
}: {
  top: number;
  part: string;
  identifier: string;
}) {
  return (
    <Lab left={13} top={top} bold>{`P45(Online)(Part ${part})(Substitute)(${identifier})`}</Lab>
  );
}
