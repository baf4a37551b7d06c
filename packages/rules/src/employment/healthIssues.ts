/** What the employee health check can report: severity, the field at fault, and how to fix it. */
import { reliefMethodRequiredRefusal } from "../pensions/pensionRelief.ts";
import type { Texts } from "../rti/fieldText.ts";

/** An error stops the pay run or its FPS. A warning deserves a second look. */
export type Severity = "error" | "warning" | "info";

export interface IssueKind extends Texts {
  severity: Severity;
  /** Absent if the problem isn't in one field of the employee's record. */
  field?: string;
}

export const HEALTH_ISSUES = {
  "first-name-missing": {
    severity: "error",
    field: "firstName",
    en: "The first name is missing. Enter it: HMRC needs it on every FPS.",
    tr: "Ad eksik. HMRC her FPS'te istediği için adı girin.",
  },
  "last-name-missing": {
    severity: "error",
    field: "lastName",
    en: "The last name is missing. Enter it: HMRC needs it on every FPS.",
    tr: "Soyadı eksik. HMRC her FPS'te istediği için soyadını girin.",
  },
  "name-not-latin": {
    severity: "error",
    field: "firstName",
    en: "The first or last name has no Latin letter, and HMRC refuses the FPS with it. Write it as in the passport, in Latin letters.",
    tr: "Adında ya da soyadında hiç Latin harfi yok; HMRC böyle bir FPS'i reddeder. Adı pasaporttaki gibi Latin harfleriyle yazın.",
  },
  "name-too-long": {
    severity: "error",
    field: "firstName",
    en: "A name has more than 35 letters, and HMRC refuses the FPS with it. Shorten the name.",
    tr: "Adlardan biri 35 harften uzun; HMRC böyle bir FPS'i reddeder. Adı kısaltın.",
  },
  "dob-missing": {
    severity: "error",
    field: "dateOfBirth",
    en: "The date of birth is missing. Enter it: HMRC needs it on every FPS.",
    tr: "Doğum tarihi eksik. HMRC her FPS'te istediği için tarihi girin.",
  },
  "gender-invalid": {
    severity: "error",
    field: "gender",
    en: "No payroll is made for this employee until the gender is male or female. Choose one.",
    tr: "Cinsiyet seçilene kadar bu çalışan bordroya alınamaz.",
  },
  "nino-invalid": {
    severity: "error",
    field: "nicNumber",
    en: "The NI number isn't valid. Correct it, or leave it empty if you don't know it.",
    tr: "NI numarası geçersiz. Düzeltin; bilmiyorsanız boş bırakın.",
  },
  "address-invalid": {
    severity: "error",
    field: "fullAddress",
    en: "The address can't be sent to HMRC.",
    tr: "Adres HMRC'ye gönderilemez.",
  },
  "address-one-line": {
    severity: "warning",
    field: "fullAddress",
    en: "The address has only one line, and HMRC needs two to use it. Add the street or the town.",
    tr: "Adres tek satır; HMRC'nin kullanabilmesi için iki satır gerekir. Sokağı ya da şehri ekleyin.",
  },
  "address-is-company": {
    severity: "info",
    field: "fullAddress",
    en: "The home address is the company's address. HMRC writes to the employee there.",
    tr: "Ev adresi şirketin adresiyle aynı. HMRC çalışana bu adrese yazar.",
  },
  "pay-frequency-missing": {
    severity: "error",
    field: "payrollType",
    en: "There is no pay frequency, so no pay run can include this employee. Choose one.",
    tr: "Ödeme sıklığı yok; çalışan hiçbir bordroya alınamaz. Bir sıklık seçin.",
  },
  "pay-missing": {
    severity: "warning",
    field: "fixedSalary",
    en: "There is no pay: every payment starts at £0.00. Enter the annual salary, or choose hourly pay and enter the rate.",
    tr: "Ücret yok; her ödeme £0.00 ile başlar. Yıllık maaşı girin ya da saatlik ücreti seçip saat ücretini girin.",
  },
  "below-minimum-wage": {
    severity: "warning",
    field: "hourlyPrice",
    en: "Below the minimum wage of {rate} an hour, for pay periods that begin from {since}.",
    tr: "{since} ve sonrasında başlayan ödeme dönemleri için saatlik {rate} olan asgari ücretin altında.",
  },
  "tax-code-missing": {
    severity: "error",
    field: "taxCode",
    en: "There is no valid tax code, so this employee can't be paid. Enter the code.",
    tr: "Geçerli bir vergi kodu yok; çalışana ödeme yapılamaz. Kodu girin.",
  },
  "tax-region-mismatch": {
    severity: "warning",
    field: "taxCode",
    en: "The tax code and the country of tax residence don't match. Only the code's S or C changes the tax: check it against HMRC's notice.",
    tr: "Vergi kodu ile vergi ikameti ülkesi uyuşmuyor. Vergiyi yalnız koddaki S ya da C değiştirir; kodu HMRC'nin bildirimiyle karşılaştırın.",
  },
  "tax-code-non-standard": {
    severity: "info",
    field: "taxCode",
    en: "The tax code gives no tax-free allowance. Check that it is still the latest from HMRC.",
    tr: "Vergi kodu vergisiz pay tanımıyor. HMRC'den gelen son kod olduğunu kontrol edin.",
  },
  "tax-code-no-tax": {
    severity: "info",
    field: "taxCode",
    en: "With this tax code, no tax is deducted. Check that it is still the latest from HMRC.",
    tr: "Bu vergi koduyla hiç vergi kesilmiyor. HMRC'den gelen son kod olduğunu kontrol edin.",
  },
  "ni-letter-state-pension": {
    severity: "warning",
    field: "nicCategory",
    en: "The employee has reached State Pension age but still pays employee NICs. With proof of age, use letter C (S or K in a Freeport or Investment Zone).",
    tr: "Çalışan State Pension yaşına geldi ama hâlâ çalışan NI'si ödüyor. Yaş belgesi varsa C harfini (Freeport ya da Investment Zone'da S ya da K) kullanın.",
  },
  "ni-letter-too-early": {
    severity: "warning",
    field: "nicCategory",
    en: "The NI letter is for people over State Pension age, so the employee pays no NICs, but is younger. Correct the letter.",
    tr: "NI harfi State Pension yaşını geçenler için; çalışan daha genç olduğu hâlde NI ödemiyor. Harfi düzeltin.",
  },
  "ni-letter-under-21": {
    severity: "warning",
    field: "nicCategory",
    en: "The employee is under 21, and the employer may pay NICs that aren't due. Change the NI category to {letter}.",
    tr: "Çalışan 21 yaşından küçük; işveren gerekmeyen NI ödüyor olabilir. NI kategorisini {letter} yapın.",
  },
  "ni-letter-apprentice": {
    severity: "warning",
    field: "nicCategory",
    en: "For an apprentice under 25, the employer may pay NICs that aren't due. Use letter H while the apprenticeship lasts.",
    tr: "25 yaşından küçük çırak için işveren gerekmeyen NI ödüyor olabilir. Çıraklık sürdükçe H harfini kullanın.",
  },
  "ni-letter-over": {
    severity: "warning",
    field: "nicCategory",
    en: "Letter {letter} holds only for the first {months} months of a job. Change the NI category to {next}.",
    tr: "{letter} harfi yalnızca işin ilk {months} ayı için geçerlidir. NI kategorisini {next} yapın.",
  },
  "hours-band-missing": {
    severity: "error",
    field: "hoursBand",
    en: "The weekly hours band is missing. Choose one: the pay run is refused without it.",
    tr: "Haftalık çalışma saati bandı eksik. Bir bant seçin; yoksa bordro reddedilir.",
  },
  "workplace-postcode-missing": {
    severity: "error",
    field: "workplacePostcode",
    en: "A Freeport or Investment Zone NI letter needs the workplace postcode. Enter it.",
    tr: "Freeport ya da Investment Zone NI harfi için iş yeri posta kodu gerekir. Posta kodunu girin.",
  },
  "pension-rate-zero": {
    severity: "error",
    field: "employeeRate",
    en: "The employee is in the workplace pension with both rates at 0%. Enter the rates, or opt the employee out.",
    tr: "Çalışan iş yeri emeklilik planında, ama iki oran da %0. Oranları girin ya da çalışanı plandan çıkarın.",
  },
  "pension-relief-missing": {
    severity: "error",
    en: reliefMethodRequiredRefusal.en,
    tr: reliefMethodRequiredRefusal.tr,
  },
  "pension-undecided": {
    severity: "info",
    field: "workplacePension",
    en: "By law, most people with this pay must be in a pension: choose “In the pension”. Choose “Not in the pension” only for somebody who needn't be.",
    tr: "Bu ücreti alanların çoğu yasa gereği emeklilik planında olmalıdır: “Emeklilik planında” seçin. Yalnızca planda olması gerekmeyenler için “Emeklilik planında değil” seçin.",
  },
  "director-method-missing": {
    severity: "error",
    en: "This director has no NIC method. Choose the annual or the alternative method in the director settings.",
    tr: "Bu direktörün NIC yöntemi yok. Direktör ayarlarından yıllık ya da alternatif yöntemi seçin.",
  },
  "director-appointment-missing": {
    severity: "warning",
    en: "“Appointed on” is empty, so NICs are worked out as if this director had been appointed before this tax year. Enter the date that Companies House shows.",
    tr: "“Atanma tarihi” boş; bu yüzden NIC, direktör bu vergi yılından önce atanmış gibi hesaplanır. Companies House'ta görünen tarihi girin.",
  },
  "loan-plan-missing": {
    severity: "warning",
    field: "studentLoanPlan",
    en: "The student loan has no plan, so HMRC's default plan is used. Ask the employee and choose it.",
    tr: "Öğrenim kredisinin planı yok; HMRC'nin varsayılan planı uygulanır. Çalışana sorup planı seçin.",
  },
  "starter-source-missing": {
    severity: "info",
    field: "starter",
    en: "There is no starter information, so no start is reported to HMRC. Add it if this is a new employee: the tax depends on it, too.",
    tr: "Başlangıç bilgisi yok; HMRC'ye işe giriş bildirilmez. Çalışan yeniyse bilgiyi ekleyin: vergi de buna bağlı.",
  },
  "starter-source-open": {
    severity: "info",
    field: "starter",
    en: "There is a starter statement, but not whether it comes from a P45 or a checklist, so no start is reported to HMRC. Choose it if this is a new employee.",
    tr: "Başlangıç beyanı var, ama P45'ten mi checklist'ten mi geldiği belli değil; HMRC'ye işe giriş bildirilmez. Çalışan yeniyse seçin.",
  },
} as const satisfies Record<string, IssueKind>;

export type HealthCode = keyof typeof HEALTH_ISSUES;

/** "pay-missing" of somebody who is paid by the hour. */
export const NO_HOURLY_RATE: Texts = {
  en: "There is no pay: every payment starts at £0.00. Enter the hourly rate.",
  tr: "Ücret yok; her ödeme £0.00 ile başlar. Saat ücretini girin.",
};
