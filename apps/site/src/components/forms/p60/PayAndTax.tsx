import type { P60Data } from "@quorvex/contracts/p60";
import { gbp } from "../../../lib/pForms.ts";
import { Money, Panel, PpMarker, WhiteBox } from "./primitives.tsx";

const ROW_LABEL = { alignSelf: "center", fontSize: 10 };

function ColumnHeading({ children }: { children: string }) {
  return (
    <div>
      <div style={{ paddingLeft: 13, fontSize: 10, fontWeight: 700 }}>{children}</div>
      <PpMarker />
    </div>
  );
}

export function PayAndTax({ pay }: Pick<P60Data, "pay">) {
  return (
    <Panel title="Pay and Income Tax details" columns="1fr 165px 165px 26px">
      <div />
      <ColumnHeading>Pay</ColumnHeading>
      <ColumnHeading>Tax deducted</ColumnHeading>
      <div style={{ fontSize: 8.5, lineHeight: 1.1, textAlign: "center" }}>'R' if refund</div>

      <div style={ROW_LABEL}>In previous employment(s)</div>
      <Money value={gbp(pay.previousPay)} />
      <Money value={gbp(pay.previousTax)} />
      <div />

      <div style={{ ...ROW_LABEL, fontWeight: 700 }}>In this employment ★</div>
      <Money value={gbp(pay.thisPay)} emphasis />
      <Money value={gbp(pay.thisTax)} emphasis />
      <WhiteBox value={pay.taxRefundMarker ? "R" : ""} />

      <div style={ROW_LABEL}>Total for year</div>
      <Money value={gbp(pay.totalPay)} />
      <Money value={gbp(pay.totalTax)} />
      <div />

      <div style={ROW_LABEL}>Final tax code</div>
      <div style={{ padding: "0 11px 0 13px" }}>
        <WhiteBox value={pay.finalTaxCode} />
      </div>
      <div style={{ ...ROW_LABEL, textAlign: "right" }}>Week 1/month 1</div>
      <WhiteBox value={pay.weekMonth1 ? "X" : ""} />
    </Panel>
  );
}
