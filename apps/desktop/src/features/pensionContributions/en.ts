export const en = {
  pensionContributions: {
    title: "Pension contributions",
    stats: {
      total: "Contributions",
      paid: "Paid to the provider",
      unpaid: "Still to pay",
      employees: "Employees",
    },
    unpaidTitle: "Not yet paid to the provider",
    unpaidText: "This is your own record: it moves no money and tells HMRC nothing.",
    empty: "Nothing to pay for {taxYear}",
    emptyText: "Contributions appear here when a pay run deducts them.",
    recorded: {
      one: "{count} payment recorded",
      other: "{count} payments recorded",
    },
    notRecorded: {
      one: "{count} contribution wasn't changed. Somebody may have paid it meanwhile.",
      other: "{count} contributions weren't changed. Somebody may have paid them meanwhile.",
    },
    table: {
      employee: "Employee",
      date: "Pay date",
      employeeShare: "Employee's",
      employerShare: "Employer's",
      total: "Total",
      paid: "Paid",
      unpaid: "Unpaid",
      status: "Status",
      markPaid: "Mark paid",
    },
    status: {
      pending: "Pending",
      partial: "Partly paid",
      paid: "Paid",
      failed: "Failed",
      cancelled: "Cancelled",
    },
    confirmMarkPaid: {
      title: "Mark as paid?",
      message:
        "{amount} for {name} is recorded as paid today by bank transfer. It can't be undone.",
      cancel: "Cancel",
      confirm: "Record payment",
    },
    batch: {
      open: "Mark selected paid ({count})",
      title: "Record a payment to the provider",
      summary: {
        one: "{count} contribution, {amount}. It can't be undone.",
        other: "{count} contributions, {amount} in all. It can't be undone.",
      },
      method: "Payment method",
      reference: "Reference (optional)",
    },
    methods: {
      bank_transfer: "Bank transfer",
      direct_debit: "Direct Debit",
      cheque: "Cheque",
      other: "Other",
    },
  },
} as const;
