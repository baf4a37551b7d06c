import { CalendarDays } from "lucide-react";
import { useState } from "react";
import { Button } from "../../src/Button.tsx";
import { Card } from "../../src/Card.tsx";
import { Checkbox } from "../../src/Checkbox.tsx";
import { Combobox } from "../../src/Combobox.tsx";
import { CustomSelect } from "../../src/CustomSelect.tsx";
import { DateInput } from "../../src/DateInput.tsx";
import { Dialog } from "../../src/Dialog.tsx";
import { FileDrop } from "../../src/FileDrop.tsx";
import { Draft } from "../../src/Draft.tsx";
import { Form, FormActions, FormGrid } from "../../src/Form.tsx";
import { MoneyInput, NumberInput } from "../../src/NumberInput.tsx";
import { RadioGroup } from "../../src/RadioGroup.tsx";
import { Switch } from "../../src/Switch.tsx";
import { Textarea, TextInput } from "../../src/TextInput.tsx";
import { useForm } from "../../src/useForm.ts";
import { useIsChanged } from "../../src/useIsChanged.ts";

const FREQUENCIES = ["weekly", "monthly", "annual"].map((value) => ({
  value,
  label: `Paid ${value}`,
  icon: CalendarDays,
}));
const COMPANIES = Array.from({ length: 30 }, (_, n) => ({ value: `c${n}`, label: `Company ${n}` }));
const CLIENTS = [{ value: "old", label: "A Company 7" }, ...COMPANIES];
const INITIAL = {
  name: "",
  salary: null as number | null,
  rate: 5 as number | null,
  start: "2026-04-06",
  frequency: "",
  client: "",
  company: "",
  note: "",
  director: true,
};

/** Saving lasts until the test sends the window event "answer", with "failed" if it failed. */
const answered = () =>
  new Promise<boolean>((resolve) => {
    const settle = (event: Event) => resolve((event as CustomEvent).detail !== "failed");
    addEventListener("answer", settle, { once: true });
  });

type RateDialogProps = {
  form: ReturnType<typeof useForm<typeof INITIAL>>;
  onSubmit: () => unknown;
  onTopUp: (topUp: number | null) => void;
  onClose: () => void;
};

function RateDialog({ form, onSubmit, onTopUp, onClose }: RateDialogProps) {
  const { rate, client } = form.values;
  const [topUp, setTopUp] = useState<number | null>(null);
  function takeTopUp() {
    onTopUp(topUp);
    setTopUp(null);
  }
  return (
    <Dialog
      title="Edit the rate"
      onClose={onClose}
      isChanged={useIsChanged([rate, client])}
      onSubmit={onSubmit}
      submitLabel="Apply"
    >
      <NumberInput label="New rate" {...form.field("rate")} />
      <CustomSelect label="New client" options={COMPANIES} {...form.field("client")} />
      <Draft isChanged={topUp !== null} onTake={takeTopUp} className="flex items-end gap-2">
        <NumberInput label="Top-up" value={topUp} onChange={setTopUp} />
        <Button onClick={takeTopUp}>Use the top-up</Button>
      </Draft>
    </Dialog>
  );
}

export function Inputs() {
  const form = useForm(INITIAL, ({ name }) => ({ name: !name && "Enter a name" }));
  const [saved, setSaved] = useState<object[]>([]);
  const [editing, setEditing] = useState(false);

  function save(values: object) {
    setSaved((earlier) => [...earlier, values]);
    return answered();
  }

  return (
    <Card title="Employee" description="Changes apply from the next pay run.">
      <Form onSubmit={form.submit(save)}>
        <FormGrid columns={4}>
          <TextInput label="Name" required help="As on the passport." {...form.field("name")} />
          <MoneyInput label="Salary" hint="A year" {...form.field("salary")} />
          <NumberInput label="Rate" suffix="%" {...form.field("rate")} />
          <DateInput label="Start date" {...form.field("start")} />
          <CustomSelect
            label="Frequency"
            help="How often they are paid."
            options={FREQUENCIES}
            {...form.field("frequency")}
          />
          <CustomSelect label="Client" options={COMPANIES} {...form.field("client")} />
          <Combobox label="Company" options={CLIENTS} {...form.field("company")} />
          <TextInput label="Payroll ID" value="1001" disabled />
          <Textarea label="Note" {...form.field("note")} />
          <RadioGroup label="Basis" options={FREQUENCIES} {...form.field("frequency")} />
          <div className="flex flex-col gap-3">
            <Checkbox label="Director" hint="NICs over the whole year" {...form.flag("director")} />
            <Switch label="On the board" {...form.flag("director")} />
          </div>
          <FileDrop label="P45" onFiles={([file]) => form.set("note", file?.name ?? "")} />
        </FormGrid>
        <FormActions>
          <Button onClick={() => setEditing(true)}>Edit</Button>
          <Button type="submit" variant="primary">
            Save
          </Button>
        </FormActions>
        {editing && (
          <RateDialog
            form={form}
            onSubmit={() => save({ dialog: true })}
            onTopUp={(topUp) => setSaved((earlier) => [...earlier, { topUp }])}
            onClose={() => setEditing(false)}
          />
        )}
      </Form>
      <pre hidden>{JSON.stringify(saved)}</pre>
    </Card>
  );
}
