export const en = {
  dashboard: {
    morning: "Good morning",
    afternoon: "Good afternoon",
    evening: "Good evening",
    context: "{date} · Tax year {taxYear}",
  },
  cards: {
    companies: "Active companies",
    inactive: "{number} deactivated",
    nextDeadline: "Next HMRC date",
    unread: "Unread notifications",
    seeBell: "Open the bell to read them",
    allRead: "You're up to date",
    openItems: "Deadlines and HMRC problems: {open}",
    openAndUrgent: "Deadlines and HMRC problems: {open} (urgent:\u00a0{urgent})",
  },
  due: {
    payBy: "{date} (pay by {payBy})",
    today: "Today",
    inDays: {
      one: "Tomorrow",
      other: "In {count} days",
    },
    late: {
      one: "{count} day late",
      other: "{count} days late",
    },
  },
  pendingPayrolls: {
    title: "Pay runs to do",
    viewAll: "All companies",
    empty: "Every pay run that is due has been made",
    noStaff: "Pay runs appear here once there are employees",
    inBell: {
      one: "{count} deadline or HMRC problem is still open: see the bell",
      other: "{count} deadlines and HMRC problems are still open: see the bell",
    },
    mostUrgent: "The most urgent six. Any others follow as these are done.",
    moreSoon: {
      one: "{count} more has a payday up to {date}.",
      other: "{count} more have a payday up to {date}.",
    },
    unsent: "Made, but not with HMRC yet",
    moreUnsent: { one: "and {count} more", other: "and {count} more" },
    failed: "The pending pay runs couldn't be loaded",
    card: {
      employees: {
        one: "{count} employee",
        other: "{count} employees",
      },
      due: "Due {date}",
      paydayUnknown: "Next payday not known",
      role: {
        team: "Team member",
        agent: "Agent",
        employer: "Employer",
      },
      companyType: {
        privateLimited: "Limited company",
        soloTrader: "Sole trader",
        socialEnterprise: "Social enterprise",
        partnership: "Partnership",
        freelancer: "Freelancer",
        other: "Other",
      },
    },
  },
  activityFlow: {
    title: "Recent activity",
    failed: "The activity couldn't be loaded",
    older: "Show older activity",
    system: "Quorvex",
    payday: "Payday {date}",
    payrollId: "Payroll ID {id}",
    taxMonth: "Tax month {month}",
    recipients: {
      one: "{count} recipient",
      other: "{count} recipients",
    },
    payroll: {
      paymentOverview: "Payments",
      employerOverview: "Employer",
      gross: "Gross pay",
      net: "Net pay",
      employerNic: "Employer NIC",
      employerPension: "Employer pension",
      employerCost: "Total cost",
    },
    files: {
      uploadedFiles: "File",
      sharedWith: "Shared with",
      revokedFrom: "No longer shared with",
      moreTargets: "and {count} more",
      movedLabel: "Moved",
      noFolder: "No folder",
      kind: {
        company: "A company",
        employee: "An employee",
        team: "A team member",
        user: "A user",
      },
    },
  },
  dashboardEmpty: {
    title: "Start with your first company",
    text: "Add a company and its employees, then run your first payroll. What your office does appears here.",
    companies: "Go to companies",
    employees: "Add employees",
    guide: "Read the guide",
    employer: {
      title: "Your company is ready. Add your employees.",
      text: "Then run your first payroll. What you do appears here.",
    },
  },
  newsUpdates: {
    hmrcDates: {
      title: "HMRC dates",
      rows: {
        fps: "FPS",
        payePayment: "PAYE payment",
        eps: "EPS, if there is one",
        newTaxYear: "New tax year",
        p60: "P60s for employees",
        p11d: "P11D and P11D(b)",
        class1a: "Class 1A NIC",
      },
    },
    hmrcNews: {
      title: "News",
      read: "Read more",
      details: "Open the link",
      failed: "This item couldn't be loaded",
      relativeTime: {
        justNow: "Just now",
        minutes: {
          one: "{count} minute ago",
          other: "{count} minutes ago",
        },
        hours: {
          one: "{count} hour ago",
          other: "{count} hours ago",
        },
        days: {
          one: "{count} day ago",
          other: "{count} days ago",
        },
        weeks: {
          one: "{count} week ago",
          other: "{count} weeks ago",
        },
        months: {
          one: "{count} month ago",
          other: "{count} months ago",
        },
      },
    },
    poll: {
      title: "Quick poll",
      vote: "Vote",
      change: "Change vote",
      votes: {
        one: "{count} vote",
        other: "{count} votes",
      },
      voteFailed: "Your vote couldn't be sent",
      ended: "Ended",
      timeLeftMinutes: {
        one: "{count} minute left",
        other: "{count} minutes left",
      },
      timeLeftHours: {
        one: "{count} hour left",
        other: "{count} hours left",
      },
      timeLeftDays: {
        one: "{count} day left",
        other: "{count} days left",
      },
    },
  },
} as const;
