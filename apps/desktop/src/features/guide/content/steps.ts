/** Steps that several topics share. */
import type { StepDraft } from "../topic.ts";

export const SWITCH_ON_MODULE: StepDraft = {
  image: "set-modules-switch",
  title: ["Switch the module on", "Modülü açın"],
  text: [
    "If it isn't in your menu yet, open [[navigation.modules]] (1) and turn on the module's switch (2). This changes only your own menu.",
    "Modül menünüzde yoksa [[navigation.modules]] (1) sayfasında modülün anahtarını (2) açın. Bu yalnızca sizin menünüzü değiştirir.",
  ],
};

export const PROFILE_STEP: StepDraft = {
  image: "emp-open-profile",
  title: ["Open the employee's profile", "Çalışanın profilini açın"],
  text: [
    "In [[navigation.companies]], choose [[companyCard.buttons.employeeList]] on the company's card. Open the menu at the end of the employee's row and choose [[employees.actions.view]] (1).",
    "[[navigation.companies]] sayfasında şirketin kartındaki [[companyCard.buttons.employeeList]] düğmesine tıklayın. Çalışanın satırının sonundaki menüden [[employees.actions.view]] (1) seçin.",
  ],
};

export const OPEN_PAYROLL: StepDraft = {
  image: "pay-open-payroll",
  title: ["Open the company's payroll", "Şirketin bordro sayfasını açın"],
  text: [
    "Open [[navigation.companies]] (1) and choose [[companyCard.buttons.payroll]] (2) on the company's card.",
    "[[navigation.companies]] (1) sayfasında, şirketin kartındaki [[companyCard.buttons.payroll]] (2) düğmesine tıklayın.",
  ],
};
