export const en = {
  healthCheck: {
    title: "Data check",
    employee: "Unnamed employee",
    employees: { one: "employee", other: "employees" },
    error: { one: "error", other: "errors" },
    warning: { one: "warning", other: "warnings" },
    severity: { error: "Error", warning: "Warning", info: "Note" },
    allFixed: "All data warnings are fixed.",
    edit: "Edit",
    editTitle: "Open this employee's record at the field to fix",
    editDirector: "Director settings",
    editCompany: "Company settings",
    noBlockSave: "These don't stop you from saving, but fix the errors before the next pay run.",
    noBlockPayroll:
      "Warnings don't stop the pay run. With an error, the pay run or its FPS is refused.",
  },
} as const;
