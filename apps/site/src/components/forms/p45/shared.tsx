/** The P45's building blocks. Positions and sizes are millimetres from the page's top left corner. */
import type { StoredDate } from "@quorvex/contracts/employee";
import type { CSSProperties, ReactNode } from "react";
import { dateCells, moneyCells } from "../../../lib/pForms.ts";

export const BORDER = "#9fbcd0";
export const GRAY = "#777";
export const TEAL = "#357d7d";
export const INK = "#111";

export interface At {
  left: number;
  top: number;
}
type Area = At & { width: number; height: number };

const LINE = `1px solid ${BORDER}`;
const CENTRED = { display: "flex", alignItems: "center", justifyContent: "center" } as const;
const CELL = {
  ...CENTRED,
  border: LINE,
  fontSize: "10pt",
  fontWeight: 700,
  lineHeight: 1.1,
} as const;
/** A longer value doesn't fit one line of the widest field at 10 pt. */
const LONG_VALUE = 30;

const mm = (length?: number) => (length === undefined ? undefined : `${length}mm`);

export function P45Page({ children }: { children: ReactNode }) {
  const style = {
    position: "relative",
    width: "210mm",
    minHeight: "297mm",
    margin: "0 auto",
    fontFamily: "Arial, Helvetica, sans-serif",
  } as const;
  return (
    <div lang="en" className="paper pform-p45" style={style}>
      {children}
    </div>
  );
}

export function Abs(props: At & Partial<Area> & { style?: CSSProperties; children?: ReactNode }) {
  const { left, top, width, height, style, children } = props;
  const area = { left: mm(left), top: mm(top), width: mm(width), height: mm(height) };
  return <div style={{ position: "absolute", ...area, ...style }}>{children}</div>;
}

export function Frame({ top, height }: { top: number; height: number }) {
  return <Abs left={13} top={top} width={184} height={height} style={{ border: LINE }} />;
}

export function Num({ n, ...at }: At & { n: number }) {
  return (
    <Abs
      {...at}
      width={7}
      height={4.233}
      style={{ ...CELL, border: "1px solid #000", fontSize: "7pt" }}
    >
      {n}
    </Abs>
  );
}

export interface LabProps extends At {
  width?: number;
  bold?: boolean;
  /** In points. */
  size?: number;
  colour?: string;
  children: ReactNode;
}

export function Lab({ bold = false, size = 8.5, colour = INK, ...block }: LabProps) {
  const style = {
    fontSize: `${size}pt`,
    fontWeight: bold ? 700 : 400,
    color: colour,
    lineHeight: 1.25,
  };
  return <Abs {...block} style={style} />;
}

/** A box's number, with its label 8 mm to the right. */
export function BoxTitle({
  n,
  left,
  top,
  labelTop,
  ...label
}: LabProps & { n: number; labelTop: number }) {
  return (
    <>
      <Num n={n} left={left} top={top} />
      <Lab {...label} left={left + 8} top={labelTop} />
    </>
  );
}

export function FieldBox(
  props: At & { width: number; height?: number; value?: string | number; mono?: boolean },
) {
  const { value = "", mono = false, height = 6, ...area } = props;
  const style = {
    ...CELL,
    justifyContent: "flex-start",
    padding: "0 2mm",
    overflow: "hidden",
    ...(mono && { fontFamily: "monospace", letterSpacing: "1.5px" }),
    ...(height < 12 && String(value).length > LONG_VALUE && { fontSize: "7.5pt", lineHeight: 1 }),
  };
  return (
    <Abs {...area} height={height} style={style}>
      {value}
    </Abs>
  );
}

/** Lines that don't fit are clipped: the box never grows over the boxes below it. */
export function AddressBox({ lines, ...area }: Area & { lines: readonly string[] }) {
  const style = {
    border: LINE,
    padding: "1mm 2mm",
    fontSize: "9pt",
    fontWeight: 700,
    lineHeight: 1.2,
    whiteSpace: "pre-line",
    overflow: "hidden",
  };
  return (
    <Abs {...area} style={style}>
      {lines.join("\n")}
    </Abs>
  );
}

export function Check({ on, ...at }: At & { on?: boolean }) {
  return (
    <Abs {...at} width={5} height={6} style={{ ...CELL, fontSize: "11pt", fontWeight: 800 }}>
      {on && "X"}
    </Abs>
  );
}

export function DateRow({ left, top, value }: At & { value?: StoredDate }) {
  const { day, month, year } = dateCells(value);
  const cell = { top, height: 6, style: CELL };
  return (
    <>
      <Abs {...cell} left={left} width={10}>
        {day}
      </Abs>
      <Abs {...cell} left={left + 13.5} width={10}>
        {month}
      </Abs>
      <Abs {...cell} left={left + 27} width={20}>
        {year}
      </Abs>
    </>
  );
}

/** `value` is an amount as `gbp` writes it. */
export function MoneyRow({ left, top, value }: At & { value: string }) {
  const { pounds, pence } = moneyCells(value);
  const row = { top, height: 6 };
  const marker = { ...CENTRED, fontSize: "9pt", color: GRAY };
  const poundsBox = {
    ...CELL,
    borderRight: "none",
    justifyContent: "flex-end",
    paddingRight: "2mm",
  };
  return (
    <>
      <Abs {...row} left={left} width={5} style={marker}>
        £
      </Abs>
      <Abs {...row} left={left + 5} width={59.43} style={poundsBox}>
        {pounds}
      </Abs>
      <Abs {...row} left={left + 64.43} width={5} style={CELL}>
        {pence}
      </Abs>
      <Abs {...row} left={left + 70.5} width={4} style={marker}>
        p
      </Abs>
    </>
  );
}
