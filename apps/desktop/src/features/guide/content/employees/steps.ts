/** Steps and paths that the topics about employees share. */
import type { StepDraft } from "../../topic.ts";

export const WHERE_EMPLOYEES = ["[[navigation.companies]]", "[[companyCard.buttons.employeeList]]"];
export const WHERE_ADD = [...WHERE_EMPLOYEES, "[[employees.add]]"];
export const WHERE_EDIT = [...WHERE_EMPLOYEES, "⋯", "[[employees.actions.edit]]"];

export const ADD_EMPLOYEE: StepDraft = {
  image: "emp-add",
  title: ["Enter who the person is", "Kişisel bilgileri girin"],
  text: [
    "On the company's card choose [[companyCard.buttons.employeeList]], then [[employees.add]] (1). Enter the name, gender, date of birth and home address, and choose [[common.next]].",
    "Şirketin kartında [[companyCard.buttons.employeeList]], ardından [[employees.add]] (1) düğmesine tıklayın. Adı, cinsiyeti, doğum tarihini ve ev adresini girip [[common.next]] ile ilerleyin.",
  ],
};

export const ENTER_JOB: StepDraft = {
  image: "emp-accounting",
  title: ["Enter the job", "İş bilgilerini girin"],
  text: [
    "Enter the [[employeeForms.fields.dateStarted]] (1), the [[employeeForms.fields.payrollType]] (2) and the [[employeeForms.fields.nicNumber]] (3). Leave the [[employeeForms.fields.taxCode]] (4) empty: the next step fills it in.",
    "[[employeeForms.fields.dateStarted]] (1), [[employeeForms.fields.payrollType]] (2) ve [[employeeForms.fields.nicNumber]] (3) alanlarını doldurun. [[employeeForms.fields.taxCode]] (4) alanını boş bırakın; sonraki adımda kendiliğinden dolar.",
  ],
  tip: [
    "Check the [[employeeForms.fields.nicCategory]] for somebody under 21, an apprentice, or a person over State Pension age.",
    "21 yaşından küçükler, çıraklar ve State Pension yaşını geçenler için [[employeeForms.fields.nicCategory]] alanını kontrol edin.",
  ],
};

export const ENTER_PAY: StepDraft = {
  image: "emp-terms",
  title: ["Enter the pay", "Ücreti girin"],
  text: [
    "Choose the [[employeeForms.fields.salaryType]] (1) and enter the annual salary or the hourly rate. For a salary, also choose the [[employeeForms.fields.hoursBand]] (2). Then choose [[createEmployeeModal.finish]] (3).",
    "[[employeeForms.fields.salaryType]] (1) alanını seçip yıllık maaşı ya da saatlik ücreti girin. Sabit maaşta [[employeeForms.fields.hoursBand]] (2) alanını da seçin. Ardından [[createEmployeeModal.finish]] (3) düğmesine tıklayın.",
  ],
};

export const EDIT_EMPLOYEE: StepDraft = {
  image: "emp-edit",
  title: ["Open the employee's record", "Çalışanın kaydını açın"],
  text: [
    "On the company's card choose [[companyCard.buttons.employeeList]]. Open the menu at the end of the employee's row and choose [[employees.actions.edit]] (1).",
    "Şirketin kartında [[companyCard.buttons.employeeList]] düğmesine tıklayın. Çalışanın satırının sonundaki menüden [[employees.actions.edit]] (1) seçin.",
  ],
};
