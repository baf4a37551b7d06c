/** The forms on A4 sheets. The main API's printer looks for the classes `p45-sheet` and `p60-sheet`. */
import type { P45Data } from "@quorvex/contracts/p45";
import type { P60Data } from "@quorvex/contracts/p60";
import { buildEmptyPart3 } from "../../lib/pForms.ts";
import { P45FitToWidth } from "./P45FitToWidth.tsx";
import { P45Form } from "./P45Form.tsx";
import { P45Part2Form } from "./P45Part2Form.tsx";
import { P45Part3Form } from "./P45Part3Form.tsx";
import { P60Form } from "./P60Form.tsx";

export function P45Sheets({ data }: { data: P45Data }) {
  return (
    <P45FitToWidth>
      <div className="p45-sheet">
        <P45Form data={data} />
      </div>
      <div className="p45-sheet">
        <P45Part2Form data={data} />
      </div>
      <div className="p45-sheet">
        <P45Part3Form data={data} part3={buildEmptyPart3()} />
      </div>
    </P45FitToWidth>
  );
}

export function P60Sheet({ data }: { data: P60Data }) {
  return (
    <P45FitToWidth>
      <div className="p45-sheet p60-sheet">
        <P60Form data={data} />
      </div>
    </P45FitToWidth>
  );
}
