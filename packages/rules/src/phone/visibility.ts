/** Database filters for the files and documents that the agent has shared with one side of the phone app. */

interface LinkIds<Id> {
  companyId: Id;
  employeeId?: Id;
}

export function employeeDocumentFilter<Id>({ companyId, employeeId }: LinkIds<Id>) {
  return { company: companyId, employee: employeeId, "clientVisibility.employee": true } as const;
}

export function employeeFileFilter<Id>(link: LinkIds<Id>) {
  return { ...employeeDocumentFilter(link), deletedAt: null } as const;
}

/** `ownerFiles`: whether the link holds `view.ownerFiles`. A file without a scope is shared with all. */
export function employerFileFilter<Id>({ companyId }: LinkIds<Id>, ownerFiles = false) {
  return {
    company: companyId,
    "clientVisibility.employer": true,
    deletedAt: null,
    ...(!ownerFiles && ({ "clientVisibility.employerScope": { $ne: "owner" } } as const)),
  } as const;
}
