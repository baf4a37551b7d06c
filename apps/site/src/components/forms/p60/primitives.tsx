/** The P60's building blocks. Sizes are CSS pixels. */
import type { CSSProperties, ReactNode } from "react";
import { moneyCells } from "../../../lib/pForms.ts";

export const ORANGE = "#e8740c";
export const PEACH = "#fce7d4";
export const FIELD_BORDER = "#9fc2d6";
export const NAVY = "#16294c";

const LINE = `1px solid ${FIELD_BORDER}`;
const ROW = { display: "flex", alignItems: "center" } as const;
const BOX = {
  ...ROW,
  height: "100%",
  background: "#fff",
  border: LINE,
  fontSize: 12,
  fontWeight: 700,
};
const UNIT = { flex: "none", fontSize: 10, color: "#555" };

export function Header({ children }: { children: ReactNode }) {
  const style = {
    background: ORANGE,
    color: "#fff",
    fontSize: 12,
    padding: "3px 8px",
    lineHeight: 1.3,
  };
  return <h2 style={style}>{children}</h2>;
}

/** A band over a peach panel, whose content is a grid with the given columns. */
export function Panel(props: {
  title: string;
  detail?: string;
  columns: string;
  style?: CSSProperties;
  children: ReactNode;
}) {
  const grid = {
    display: "grid",
    gridTemplateColumns: props.columns,
    gap: "5px 10px",
    padding: "7px 8px",
  };
  return (
    <section style={{ background: PEACH, ...props.style }}>
      <Header>
        <b>{props.title}</b> {props.detail}
      </Header>
      <div style={grid}>{props.children}</div>
    </section>
  );
}

export function FieldLabel({ children }: { children: ReactNode }) {
  return <div style={{ fontSize: 8.5, color: "#222", marginBottom: 2 }}>{children}</div>;
}

export function Labelled({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div style={{ minWidth: 0 }}>
      <FieldLabel>{label}</FieldLabel>
      {children}
    </div>
  );
}

interface BoxProps {
  value: string;
  height?: number;
}

export function WhiteBox({ value, height = 28, mono = false }: BoxProps & { mono?: boolean }) {
  const font = mono && { fontFamily: "monospace", letterSpacing: 1.5 };
  return (
    <div
      style={{ ...BOX, height, padding: "0 7px", lineHeight: 1.05, overflow: "hidden", ...font }}
    >
      {value}
    </div>
  );
}

export function AddressBox({
  name,
  addressLines,
  postcode,
}: {
  name: string;
  addressLines: string[];
  postcode: string;
}) {
  const style = {
    ...BOX,
    display: "block",
    height: "auto",
    minHeight: 92,
    padding: "5px 7px",
    fontSize: 11,
    whiteSpace: "pre-line",
  };
  return <div style={style}>{[name, ...addressLines, postcode].filter(Boolean).join("\n")}</div>;
}

export function Money({ value, height = 28, emphasis = false }: BoxProps & { emphasis?: boolean }) {
  const { pounds, pence } = moneyCells(value);
  const box = { ...BOX, border: emphasis ? `2px solid ${NAVY}` : LINE };
  return (
    <div style={{ ...ROW, height }}>
      <span style={{ ...UNIT, width: 13 }}>£</span>
      <div
        style={{
          ...box,
          flex: 1,
          borderRight: "none",
          justifyContent: "flex-end",
          paddingRight: 5,
        }}
      >
        {pounds}
      </div>
      <div style={{ ...box, width: 26, justifyContent: "center" }}>{pence}</div>
      <span style={{ ...UNIT, width: 11, paddingLeft: 2 }}>p</span>
    </div>
  );
}

export function WholeMoney({ value, height = 28 }: BoxProps) {
  return (
    <div style={{ ...ROW, height }}>
      <span style={{ ...UNIT, width: 13 }}>£</span>
      <div style={{ ...BOX, flex: 1, justifyContent: "flex-end", paddingRight: 7 }}>{value}</div>
      <span style={{ width: 11 }} />
    </div>
  );
}

export function PpMarker() {
  return (
    <div
      style={{
        ...ROW,
        justifyContent: "space-between",
        padding: "0 13px",
        fontSize: 9,
        color: "#333",
      }}
    >
      <span>£</span>
      <span style={{ marginRight: 24 }}>p</span>
    </div>
  );
}
