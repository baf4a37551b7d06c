import type { SchemaVersions } from "@quorvex/contracts/api/admin/taxYears";
import { Banner } from "@quorvex/ui/Banner";

/** Says that the document names another version than the year's FPS schema has, and so will be given that one. */
export function VersionNotice({ needed }: { needed: SchemaVersions | null }) {
  if (!needed) return null;
  return (
    <Banner title="The RTI versions will be put right">
      This year's FPS schema needs RTI Namespace Version {needed.rtiNamespaceVersion} and FPS Schema
      Version {needed.fpsSchemaVersion}. The document gets them, so that pay runs can be sent.
    </Banner>
  );
}
