import type { SchemaVersions } from "@quorvex/contracts/api/admin/taxYears";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";

interface Props {
  needed: SchemaVersions | null | undefined;
  onUse: (versions: SchemaVersions) => unknown;
}

/** Says that the document names another version than the year's FPS schema has, and offers the right one. */
export function VersionNotice({ needed, onUse }: Props) {
  if (!needed) return null;
  const { rtiNamespaceVersion, fpsSchemaVersion } = needed;
  const versions = `${rtiNamespaceVersion} and ${fpsSchemaVersion}`;
  return (
    <Banner
      tone="danger"
      title="The RTI versions don't fit this year's FPS schema"
      actions={
        <Button size="sm" onClick={() => onUse(needed)}>
          Use {versions}
        </Button>
      }
    >
      The schema needs RTI Namespace Version {rtiNamespaceVersion} and FPS Schema Version{" "}
      {fpsSchemaVersion}. With others no pay run of the year could be sent, so the document can't be
      active.
    </Banner>
  );
}
