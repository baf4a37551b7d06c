import { useState } from "react";
import { BrandTop } from "../../components/BrandTop";
import { CodeInput } from "../../components/CodeInput";
import { Keypad } from "../../components/Keypad";
import { Logo } from "../../components/Logo";
import { PinDots } from "../../components/PinDots";
import { Screen } from "../../components/Screen";
import { Sheet } from "../../components/Sheet";
import { Column, Row } from "../../components/Stack";
import { Tag } from "../../components/Tag";

export function CodesPage() {
  const [code, setCode] = useState("");
  const [pin, setPin] = useState("12");
  const [completed, setCompleted] = useState<string[]>([]);
  return (
    <Screen scroll statusBar="light">
      <BrandTop variant="tall">
        <Column center>
          <Logo />
        </Column>
      </BrandTop>
      <Sheet>
        <CodeInput
          label="Code"
          value={code}
          onChangeText={setCode}
          onFilled={(filled) => setCompleted([...completed, filled])}
        />
        <Row>
          <Tag label="Completed" value={completed.join() || "none"} />
        </Row>
        <CodeInput inField mask caret value={pin} activeIndex={pin.length} />
        <PinDots filled={pin.length} />
      </Sheet>
      <Keypad
        variant="decimal"
        onKey={(key) => setPin((pin + key).slice(0, 6))}
        onDelete={() => setPin(pin.slice(0, -1))}
      />
    </Screen>
  );
}
