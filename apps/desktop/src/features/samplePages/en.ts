/**
 * Holds the English texts of the two sample pages, including their sample names. The Turkish texts
 * are typed against this object, so a key changed here affects them too.
 */
export const en = {
  departmentsPage: {
    title: "Departments",
    addNew: "New department",
    sampleName: "Information technology",
    sampleEmployees: "24 employees",
    manager: "Manager",
    founded: "Founded",
    budget: "Budget",
  },
  projectsPage: {
    title: "Projects",
    addNew: "New project",
    sampleName: "Website renewal",
    sampleDepartment: "Information technology",
    start: "Start",
    end: "End",
    status: "Status",
    inProgress: "In progress",
    team: "Team",
  },
} as const;
