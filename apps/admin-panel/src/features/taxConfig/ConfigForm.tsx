/*
 * Renders a rate block of unknown shape as nested fieldsets with inputs at the leaves. ConfigForm
 * starts Members at the empty path. Members renders a Leaf for a plain value and a Group for an
 * object or list, and Group calls Members again one level down, so the depth follows the data. The
 * loaded copy is stepped down in parallel with the edited one. Edits travel back up as a path and
 * a value, which ConfigForm turns into a whole new block for its caller; no state is kept here.
 */
import type { RateBlock } from "@quorvex/contracts/api/admin/taxYears";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { ListX } from "lucide-react";
import { holdsGroups, humanize, isGroup, type Path, withLeaf } from "./blocks.ts";

/** More than any rate needs. */
const DECIMALS = 10;

interface NodeProps<Value> {
  value: Value;
  /** The same place in the stored document. It decides which leaves are numbers. */
  loaded: unknown;
  /**
   * Keys from the section's root down to this node; empty at the root itself.
   */
  path: Path;
  /** The dotted paths of figures that HMRC hasn't published yet. */
  provisional: readonly string[];
  onEdit: (path: Path, value: unknown) => void;
}

const PROVISIONAL = "Provisional: not published by HMRC yet.";

function Leaf({ value, loaded, path, provisional, onEdit }: NodeProps<unknown>) {
  const label = humanize(path.at(-1) ?? "");
  // The list holds paths relative to the section, so ["employee", "rate"] matches "employee.rate".
  const hint = provisional.includes(path.join(".")) && PROVISIONAL;
  // The loaded value picks the input, not the current one. A cleared figure is held as "", and
  // judged by that it would turn into a text field while the operator is still typing.
  if (typeof loaded === "number") {
    return (
      <NumberInput
        label={label}
        hint={hint}
        decimals={DECIMALS}
        allowNegative
        value={typeof value === "number" ? value : null}
        error={value === "" && "Enter a number."}
        onChange={(number) => onEdit(path, number ?? "")}
      />
    );
  }
  return (
    <TextInput
      label={label}
      className="@xs:col-span-2"
      value={(value as string | number | boolean | null)?.toString() ?? ""}
      onChange={(text) => onEdit(path, text)}
    />
  );
}

function Group({ wide, ...props }: NodeProps<RateBlock> & { wide?: string }) {
  // A path of one key is a group directly under the section, which gets the surface background and
  // the larger legend.
  const isTop = props.path.length === 1;
  return (
    <fieldset className={cn("min-w-0 rounded-lg border p-4", isTop && "bg-surface", wide)}>
      <legend className={cn("float-left mb-3 w-full font-semibold", !isTop && "text-sm")}>
        {humanize(props.path.at(-1) ?? "")}
        {props.provisional.includes(props.path.join(".")) && (
          <span className="ml-2 text-xs font-normal text-muted">{PROVISIONAL}</span>
        )}
      </legend>
      <Members {...props} />
    </fieldset>
  );
}

function Members({ value: group, loaded, path, ...rest }: NodeProps<RateBlock>) {
  // A block made of groups alone gets two wide columns. One with leaves in it gets up to four
  // narrow ones, where a group must then span several.
  const onlyGroups = Object.values(group).every(isGroup);
  // In the four-column grid, a group with further groups inside takes the whole row, and a flat
  // one takes half of it.
  const spanOf = (member: RateBlock) => (holdsGroups(member) ? "col-span-full" : "@xs:col-span-2");
  return (
    <div className="@container clear-both">
      <div
        className={cn(
          "grid items-start gap-4",
          onlyGroups ? "@3xl:grid-cols-2" : "@xs:grid-cols-2 @3xl:grid-cols-4",
        )}
      >
        {Object.entries(group).map(([key, value]) => {
          // Where the loaded copy has no such group or key, the child gets false or undefined.
          // Neither is a number, so a leaf there becomes a text field.
          const node = { loaded: isGroup(loaded) && loaded[key], path: [...path, key], ...rest };
          return isGroup(value) ? (
            <Group
              key={key}
              {...node}
              value={value}
              wide={onlyGroups ? undefined : spanOf(value)}
            />
          ) : (
            <Leaf key={key} {...node} value={value} />
          );
        })}
      </div>
    </div>
  );
}

interface Props {
  block: RateBlock;
  loaded: RateBlock;
  provisional: readonly string[];
  onChange: (block: RateBlock) => void;
}

/** Edits the values of any block. It never adds or removes a key. */
export function ConfigForm({ block, loaded, provisional, onChange }: Props) {
  // Tested at run time despite the type, because Object.keys would throw on a section that is null
  // or undefined.
  if (!isGroup(block) || Object.keys(block).length === 0) {
    return (
      <Card>
        <EmptyState compact icon={ListX} title="No fields in this section." />
      </Card>
    );
  }
  const members = (
    <Members
      value={block}
      loaded={loaded}
      path={[]}
      provisional={provisional}
      onEdit={(path, value) => onChange(withLeaf(block, path, value))}
    />
  );
  // Groups draw their own borders, so a card is added just when some leaf sits directly in the
  // section.
  return Object.values(block).every(isGroup) ? members : <Card>{members}</Card>;
}
