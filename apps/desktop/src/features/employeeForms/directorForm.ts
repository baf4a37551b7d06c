import type { DirectorMethod, DirectorRecord } from "@quorvex/contracts/employee";
import { taxWeek } from "@quorvex/rules/calendar/taxCalendar";
import { dayText } from "./starter/starterValue.ts";
import type { T } from "./texts.ts";

export interface DirectorForm {
  directorsNIC: DirectorMethod;
  appointmentDate: string;
  ceasedOn: string;
}

export function directorFormOf(director: DirectorRecord = {}): DirectorForm {
  return {
    directorsNIC: director.code ?? "",
    appointmentDate: dayText(director.appointedOn),
    ceasedOn: dayText(director.ceasedOn),
  };
}

/** Never typed: the server too works it out from the date. */
export function weekOfAppointment({ appointmentDate }: DirectorForm): number | null {
  return appointmentDate ? taxWeek(appointmentDate) : null;
}

/**
 * The date is asked for with the first settings. Later it can be cleared, as a pay run advises if the pay since the appointment isn't
 * known.
 */
export function isAppointmentRequired(stored: DirectorRecord | undefined): boolean {
  return !stored?.code;
}

export function directorErrors(
  { directorsNIC, appointmentDate }: DirectorForm,
  stored: DirectorRecord | undefined,
  t: T,
) {
  return {
    directorsNIC: directorsNIC === "" && t("directorEditModal.errors.directorsNICRequired"),
    appointmentDate:
      !appointmentDate &&
      isAppointmentRequired(stored) &&
      t("directorEditModal.errors.appointmentDateRequired"),
  };
}

export function directorPayload(form: DirectorForm) {
  return {
    code: form.directorsNIC,
    taxWkOfApptOfDirector: weekOfAppointment(form),
    appointedOn: form.appointmentDate || null,
    ceasedOn: form.ceasedOn || null,
  };
}
