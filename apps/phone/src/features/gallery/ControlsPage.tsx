import type { Day } from "@quorvex/contracts/payPeriod";
import { useState } from "react";
import { BottomActions } from "../../components/BottomActions";
import { Button } from "../../components/Button";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { DateField } from "../../components/DateField";
import { Field } from "../../components/Field";
import { Header } from "../../components/Header";
import { RadioCard } from "../../components/RadioCard";
import { Screen } from "../../components/Screen";
import { Segment } from "../../components/Segment";
import { SelectField } from "../../components/SelectField";
import { Sheet } from "../../components/Sheet";
import { Row } from "../../components/Stack";
import { Tag } from "../../components/Tag";
import { Toggle } from "../../components/Toggle";
import { setLang, useLang, useT } from "../../i18n/language";

const PEOPLE = [
  ...Array.from({ length: 499 }, (_, index) => ({
    value: String(index),
    label: `Employee ${index + 1}`,
  })),
  { value: "ismail", label: "İsmail Kaya" },
];
const LANGUAGES = [
  { key: "en", label: "English" },
  { key: "tr", label: "Türkçe" },
] as const;

export function ControlsPage() {
  const t = useT();
  const [day, setDay] = useState<Day | null>(null);
  const [person, setPerson] = useState("");
  const [people, setPeople] = useState<string[]>([]);
  const [isOn, setIsOn] = useState(true);
  const [question, setQuestion] = useState<"remove" | "invite" | null>(null);
  const close = (): void => setQuestion(null);
  return (
    <Screen scroll statusBar="light">
      <Header title="Controls" onBack={close} showHome />
      <Sheet>
        <Segment options={LANGUAGES} value={useLang()} onChange={setLang} />
        <Field label="Email" defaultValue="amelia@example.com" help="We send your code here." />
        <Field
          label="Password"
          secureTextEntry
          error="Enter your password"
          rightIcon="eye"
          rightLabel="Show password"
        />
        <Field label="Message" multiline placeholder="What would you like to ask?" />
        <DateField label="Date of birth" kind="dob" value={day} onChange={setDay} />
        <SelectField label="Employee" options={PEOPLE} value={person} onChange={setPerson} />
        <SelectField
          label="Team"
          multiple
          options={PEOPLE.slice(0, 4)}
          value={people}
          onChange={setPeople}
        />
        <SelectField label="Payroll ID" locked options={PEOPLE} value="1" onChange={setPerson} />
        <Row gap={12}>
          <Toggle accessibilityLabel="Payslip alerts" value={isOn} onValueChange={setIsOn} />
          <Toggle accessibilityLabel="Chat alerts" value={false} disabled />
          <Tag label="Day" value={day ?? "none"} />
        </Row>
        <RadioCard
          selected
          icon="userplus"
          title="New starter"
          subtitle="Someone is joining the company"
        />
        <Button variant="soft" icon="refresh" label={t("common.retry")} />
        <Button
          variant="danger"
          icon="trash"
          label="Remove device"
          onPress={() => setQuestion("remove")}
        />
        <Button disabled label={t("common.save")} />
      </Sheet>
      <BottomActions>
        <Button label={t("common.continue")} />
      </BottomActions>
      <ConfirmSheet
        visible={question === "invite"}
        onClose={close}
        icon="mail"
        title="Invite a new device?"
        confirmLabel="Invite"
        onConfirm={close}
      />
      <ConfirmSheet
        visible={question === "remove"}
        onClose={close}
        destructive
        title="Remove this device?"
        body="It is signed out within 30 seconds."
        confirmLabel="Remove"
        onConfirm={() => setQuestion("invite")}
      />
    </Screen>
  );
}
