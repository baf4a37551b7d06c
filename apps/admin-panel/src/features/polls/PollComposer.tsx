/*
 * Holds the form that opens a new poll. The typed values live in a kept form, are checked by
 * `problemsOf` and, once valid, go through `askToOpen`, which builds the request and asks for
 * confirmation before anything is sent. The parent owns `outcome`, so the question and its result
 * appear where the parent renders them. A successful opening empties the form; a failed one leaves
 * it as it was.
 */
import {
  MAX_OPTIONS,
  MIN_OPTIONS,
  POLL_LIMITS as LIMITS,
  type PollInput,
} from "@quorvex/contracts/api/admin/polls";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Form, FormActions } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { Plus, X } from "lucide-react";
import { DateTimeInput } from "../../shared/components/DateTimeInput.tsx";
import type { Outcome } from "../../shared/components/useOutcome.tsx";
import { toInstant } from "../../shared/localTime.ts";
import { useKeptForm } from "../../shared/state/drafts.ts";
import { useCreatePollMutation } from "./pollApi.ts";

/**
 * `as const` keeps the literal values, from which `Values` takes the type of `choice`.
 */
const CHOICES = [
  { value: "single", label: "Single choice" },
  { value: "multi", label: "Multiple choice" },
] as const;

interface Values {
  question: string;
  options: string[];
  choice: (typeof CHOICES)[number]["value"];
  expiresAt: string;
}

/**
 * Starts with two blank option fields. It also serves as the value that the form returns to after
 * a poll is opened.
 */
const EMPTY: Values = { question: "", options: ["", ""], choice: "single", expiresAt: "" };

/**
 * Blank fields are allowed between filled ones and are dropped here: ["Yes", "", " No "] becomes
 * ["Yes", "No"]. Both the check and the request use this, so what is counted is what is sent.
 */
const filled = (options: string[]) => options.map((label) => label.trim()).filter(Boolean);

/**
 * `false` means that a field has no problem. Options are counted after the blanks are dropped, so
 * adding empty fields doesn't help to reach the minimum.
 */
const problemsOf = ({ question, options }: Values) => ({
  question: !question.trim() && "Enter a question.",
  options: filled(options).length < MIN_OPTIONS && `A poll needs at least ${MIN_OPTIONS} options`,
});

const requestOf = ({ question, options, choice, expiresAt }: Values): PollInput => ({
  question: question.trim(),
  options: filled(options).map((label) => ({ label })),
  multi: choice === "multi",
  expiresAt: toInstant(expiresAt),
});

/**
 * The shape matches what `form.field("options")` spreads in, with the whole list as one value.
 */
interface OptionsProps {
  value: string[];
  onChange: (options: string[]) => void;
  error?: string | false;
}

function OptionFields({ value: options, onChange, error }: OptionsProps) {
  // The list has a single error, shown at the first blank field because that is where the user can
  // mend it. With ["Yes", "", ""] it is index 1. When no field is blank the index is -1, and no
  // field shows the error.
  const firstBlank = options.findIndex((label) => !label.trim());
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-1.5 text-sm font-medium">Options</legend>
      {options.map((label, index) => (
        // A field is its position; it holds no state.
        <div key={index} className="flex gap-1">
          <TextInput
            label={`Option ${index + 1}`}
            placeholder={`Option ${index + 1}`}
            hideLabel
            className="flex-1"
            maxLength={LIMITS.label}
            value={label}
            onChange={(typed) => onChange(options.with(index, typed))}
            error={index === firstBlank && error}
          />
          {options.length > MIN_OPTIONS && (
            <IconButton
              icon={X}
              label={`Remove option ${index + 1}`}
              onClick={() => onChange(options.toSpliced(index, 1))}
            />
          )}
        </div>
      ))}
      <Button
        size="sm"
        icon={Plus}
        className="self-start"
        disabled={options.length >= MAX_OPTIONS}
        onClick={() => onChange([...options, ""])}
      >
        Add option
      </Button>
    </fieldset>
  );
}

export function PollComposer({ outcome }: { outcome: Outcome }) {
  const [create] = useCreatePollMutation();
  const form = useKeptForm("poll", EMPTY, problemsOf);

  // Runs through `form.submit`, and only prepares the question; the poll is created when the user
  // confirms.
  function askToOpen(values: Values) {
    // Built once before the question, so the poll that is created is the one whose text the dialog
    // quotes.
    const request = requestOf(values);
    outcome.ask({
      title: "Open this poll?",
      description: `Every dashboard will ask: “${request.question}”. A poll that is running is closed for good.`,
      confirmLabel: "Open",
      fallback: "Could not open the poll.",
      async action() {
        // `unwrap` turns a failed request into a rejection, so the reset below is skipped and the
        // typed poll survives.
        const { closedOthers } = await create(request).unwrap();
        form.reset(EMPTY);
        // `closedOthers` comes from the server's answer, so the message tells of a replaced poll
        // only if one was really closed.
        return closedOthers > 0
          ? "Poll opened — the poll that was running has been closed."
          : "Poll opened. Dashboards show it on their next opening.";
      },
    });
  }

  return (
    <Card title="New poll">
      <Form onSubmit={form.submit(askToOpen)}>
        <TextInput
          label="Question"
          required
          maxLength={LIMITS.question}
          {...form.field("question")}
        />
        <OptionFields {...form.field("options")} />
        <RadioGroup label="Answers" layout="row" options={CHOICES} {...form.field("choice")} />
        <DateTimeInput
          label="End date"
          hint="Optional. Without one it runs until it is closed or replaced."
          {...form.field("expiresAt")}
        />
        <FormActions>
          <Button type="submit" variant="primary">
            Open poll
          </Button>
        </FormActions>
      </Form>
    </Card>
  );
}
