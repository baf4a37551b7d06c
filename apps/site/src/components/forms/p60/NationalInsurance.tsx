import type { P60Data } from "@quorvex/contracts/p60";
import { gbp, gbpWhole } from "../../../lib/pForms.ts";
import { FieldLabel, Money, Panel, WhiteBox, WholeMoney } from "./primitives.tsx";

const MIN_ROWS = 4;
/** More rows than this are drawn smaller, so that no category letter is left out or leaves the page. */
const FULL_SIZE_ROWS = 5;
const GRID = { display: "grid", gridTemplateColumns: "8% 22% 22% 22% 26%" };

const HEADINGS = [
  "Earnings at the Lower Earnings Limit (LEL) (where earnings are equal to or exceed the LEL)",
  "Earnings above the LEL, up to and including the Primary Threshold (PT)",
  "Earnings above the PT, up to and including the Upper Earnings Limit (UEL)",
  "Employee's contributions due on all earnings above the PT",
];

function CategoryRow({ row }: { row?: P60Data["nic"][number] }) {
  return (
    <div style={{ ...GRID, marginTop: 3 }}>
      <div style={{ paddingRight: 10 }}>
        <WhiteBox value={row?.letter ?? ""} />
      </div>
      <WholeMoney value={row ? gbpWhole(row.lel) : ""} />
      <WholeMoney value={row ? gbpWhole(row.lelToPt) : ""} />
      <WholeMoney value={row ? gbpWhole(row.ptToUel) : ""} />
      <Money value={gbp(row?.employeeContributions)} />
    </div>
  );
}

export function NationalInsurance({ nic }: Pick<P60Data, "nic">) {
  const positions = Array.from({ length: Math.max(MIN_ROWS, nic.length) }, (_, index) => index);
  return (
    <Panel title="National Insurance contributions" detail="in this employment" columns="1fr">
      <div>
        <div style={GRID}>
          <FieldLabel>NIC table letter</FieldLabel>
          {HEADINGS.map((heading) => (
            <div key={heading} style={{ padding: "0 2px 0 13px" }}>
              <FieldLabel>{heading}</FieldLabel>
            </div>
          ))}
        </div>
        <div style={{ zoom: Math.min(1, FULL_SIZE_ROWS / positions.length) }}>
          {positions.map((position) => (
            <CategoryRow key={position} row={nic[position]} />
          ))}
        </div>
      </div>
    </Panel>
  );
}
