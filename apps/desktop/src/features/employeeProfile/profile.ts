import { toast } from "@quorvex/ui/toast.ts";
import type { Json } from "@quorvex/contracts/api/route";
import type { EmployeeProfile } from "@quorvex/contracts/api/employees";

export type Profile = Json<EmployeeProfile>;
export type ProfileEmployee = Profile["employee"];

export interface SectionProps {
  employee: ProfileEmployee;
  /** Lays what the server has stored over the loaded employee. */
  patch: (stored: Partial<ProfileEmployee>) => void;
}

export interface DialogProps extends SectionProps {
  onClose: () => void;
}

const SAVED_PAUSE_MS = 1500;

/** A statutory or pension dialog stays busy for a moment after its save, and then closes. */
export async function showSaved(message: string, onClose: () => void): Promise<void> {
  await new Promise((resolve) => {
    setTimeout(resolve, SAVED_PAUSE_MS);
  });
  onClose();
  toast.success(message);
}
