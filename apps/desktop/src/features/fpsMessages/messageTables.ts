/** What a clerk reads for each business rule and each element that HMRC's validation can refuse. */
import { en as recordEn } from "../employeeForms/en.ts";
import { tr as recordTr } from "../employeeForms/tr.ts";

export type MessageCategory = "data" | "system";

export interface TableMessage {
  en: string;
  tr: string;
  cat: MessageCategory;
}

const data = (en: string, tr: string): TableMessage => ({ en, tr, cat: "data" });

/** The clerk's records can't cause these. */
const system = (en: string, tr: string): TableMessage => ({
  en: `${en} Please contact support.`,
  tr: `${tr} Lütfen destek ekibine başvurun.`,
  cat: "system",
});

const HEADER_REFERENCE = system(
  "The PAYE reference in the submission's header differs from the employer's.",
  "Gönderim başlığındaki PAYE referansı işvereninkinden farklı.",
);
const CLASS_1A_MISSING = system(
  "A payrolled benefit is reported without its Class 1A NICs.",
  "Bordroya dahil bir yan hak, Class 1A NIC tutarı olmadan bildiriliyor.",
);
const WRONG_HEADER = system(
  "The submission's header isn't in HMRC's form.",
  "Gönderimin başlığı HMRC'nin biçiminde değil.",
);
const WRONG_YEAR = system(
  "The submission was built for another tax year.",
  "Gönderim başka bir vergi yılı için oluşturulmuş.",
);
const NO_CONTRIBUTIONS = data(
  "With this NI letter the employee pays no National Insurance. Correct the NI category letter or the opening figures.",
  "Bu NI harfiyle çalışandan National Insurance kesilmez. NI kategori harfini ya da devreden toplamları düzeltin.",
);
const LETTER_X = system(
  "NI letter X is reported with earnings or National Insurance.",
  "X NI harfi, kazanç ya da National Insurance tutarıyla bildiriliyor.",
);
const STARTER_INCOMPLETE = data(
  "A new starter needs a starter declaration, an expected stay in the UK or an annual pension. Complete the starter information.",
  "Yeni çalışan için işe giriş beyanı, Birleşik Krallık'ta kalış süresi ya da yıllık emekli maaşı gerekir. Başlangıç bilgisini tamamlayın.",
);
const NO_DECLARATION = data(
  "A seconded worker or new pensioner can't have a starter declaration. Correct the starter information.",
  "Geçici görevli ya da yeni emekli için işe giriş beyanı olamaz. Başlangıç bilgisini düzeltin.",
);
const STAY_MISSING = data(
  "A worker seconded to the UK needs the expected stay. Choose it in the starter information.",
  "Geçici görevle gelen çalışanın kalış süresi gerekir. Başlangıç bilgisinde seçin.",
);
const BENEFIT_TOTAL_MISSING = system(
  "Benefits are reported without the total of payrolled benefits.",
  "Yan haklar, bordroya dahil yan hak toplamı olmadan bildiriliyor.",
);

/**
 * By HMRC's number: all rules of the FPS, those of the EPS that aren't about the clerk's choices, and the refused sign-in.
 * Numbers that start with QV are rules of HMRC's guide that have no number of their own.
 */
export const SCHEMATRON_MSG: Readonly<Record<string, TableMessage>> = {
  1046: {
    en: "HMRC refused the sign-in for this PAYE reference. Check the reference in the company's details. If it is right, contact support: no password of yours is used for this.",
    tr: "HMRC, bu PAYE referansıyla yapılan girişi reddetti. Şirket bilgilerindeki referansı kontrol edin. Doğruysa destek ekibine başvurun: bunun için sizin hiçbir şifreniz kullanılmaz.",
    cat: "system",
  },
  5001: data(
    "The date of birth is in the future. Correct it on the employee's record.",
    "Doğum tarihi gelecekte. Çalışan kaydında düzeltin.",
  ),
  5004: WRONG_HEADER,
  5005: WRONG_HEADER,
  7821: HEADER_REFERENCE,
  7822: HEADER_REFERENCE,
  7823: data(
    "An employee without a National Insurance number needs two address lines. Complete the address.",
    "NI numarası olmayan çalışan için iki adres satırı gerekir. Adresi tamamlayın.",
  ),
  7824: data(
    "The employee needs a first name. Enter it on the employee's record.",
    "Çalışanın adı gerekli. Çalışan kaydına girin.",
  ),
  7825: data(
    "An address abroad needs two lines. Complete the employee's address.",
    "Yurt dışı adresi için iki satır gerekir. Çalışanın adresini tamamlayın.",
  ),
  7826: data(
    "The date of birth is more than 130 years ago. Correct it on the employee's record.",
    "Doğum tarihi 130 yıldan eski. Çalışan kaydında düzeltin.",
  ),
  7828: data(
    "The start date is more than 30 days ahead. Correct it on the employee's record, or send this pay run later.",
    "İşe başlama tarihine 30 günden fazla var. Çalışan kaydında düzeltin ya da bordroyu daha sonra gönderin.",
  ),
  7829: data(
    "A new starter needs two address lines. Complete the employee's address.",
    "Yeni çalışan için iki adres satırı gerekir. Adresi tamamlayın.",
  ),
  7831: data(
    "The leaving date is more than 30 days ahead. Correct it on the employee's record, or send this pay run later.",
    "Ayrılış tarihine 30 günden fazla var. Çalışan kaydında düzeltin ya da bordroyu daha sonra gönderin.",
  ),
  7837: WRONG_HEADER,
  7838: WRONG_HEADER,
  7844: WRONG_YEAR,
  7845: system(
    "A partner is reported, but no Shared Parental Pay.",
    "ShPP olmadan partner bildiriliyor.",
  ),
  7846: data(
    "The partner needs a first name. Enter it in the Shared Parental Pay details.",
    "Partnerin adı gerekli. ShPP bilgilerine girin.",
  ),
  7847: data(
    "A payment after leaving needs the leaving date. Enter it on the employee's record.",
    "Ayrılıştan sonraki ödeme için ayrılış tarihi gerekir. Çalışan kaydına girin.",
  ),
  7849: data(
    "NI letters B, E, I and T can't be used for a man. Correct the letter or the gender.",
    "B, E, I ve T NI harfleri erkekler için kullanılamaz. Harfi ya da cinsiyeti düzeltin.",
  ),
  7850: system(
    "The same NI letter is reported twice for one employment.",
    "Aynı NI harfi bir istihdam için iki kez bildiriliyor.",
  ),
  7852: LETTER_X,
  7853: LETTER_X,
  7854: LETTER_X,
  7863: LETTER_X,
  7864: LETTER_X,
  7865: NO_CONTRIBUTIONS,
  7866: NO_CONTRIBUTIONS,
  7875: data(
    "A ceased PAYE scheme must be reported with its date. Check the company settings.",
    "Kapanan PAYE kaydı tarihiyle bildirilmelidir. Şirket ayarlarını kontrol edin.",
  ),
  7876: data(
    "The date on which the PAYE scheme ceased can't be in the future. Correct it in the company settings.",
    "PAYE kapanış tarihi gelecekte olamaz. Şirket ayarlarında düzeltin.",
  ),
  7877: system("The submission reports nobody.", "Gönderimde kimse bildirilmiyor."),
  7878: STARTER_INCOMPLETE,
  7879: NO_DECLARATION,
  7880: NO_DECLARATION,
  7881: STARTER_INCOMPLETE,
  7882: data(
    "The company's UTR is not valid. Check it in the company settings.",
    "Şirketin UTR numarası geçersiz. Şirket ayarlarında kontrol edin.",
  ),
  7883: data(
    "A director needs an NIC method. Choose it on the employee's record.",
    "Direktör için NIC yöntemi gerekir. Çalışan kaydında seçin.",
  ),
  7884: STAY_MISSING,
  7885: data(
    "A payment can have only one trivial commutation lump sum of each type. Combine them.",
    "Bir ödemede her türden yalnız bir toplu emeklilik ödemesi olabilir. Bunları birleştirin.",
  ),
  7889: WRONG_YEAR,
  7907: data(
    "The date of birth is missing. Enter it on the employee's record.",
    "Doğum tarihi eksik. Çalışan kaydına girin.",
  ),
  7912: system(
    "Recovered amounts are announced, but there are none.",
    "Geri alınan tutar olmadan iade bildiriliyor.",
  ),
  7916: data(
    "An annual pension is reported for somebody who isn't a pensioner. Correct the starter information.",
    "Emekli olmayan biri için yıllık emekli maaşı bildiriliyor. Başlangıç bilgisini düzeltin.",
  ),
  7931: STAY_MISSING,
  7932: data(
    "The address is empty. Enter it on the employee's record.",
    "Adres boş. Çalışan kaydına girin.",
  ),
  7933: system(
    "A final submission is announced, but not its kind.",
    "Son gönderimin türü bildirilmiyor.",
  ),
  7934: system("The starter information is empty.", "Başlangıç bilgisi boş."),
  7936: data(
    "A flexible drawdown needs a taxable or a tax-free amount. Enter it in the payment.",
    "Flexible drawdown için vergiye tabi ya da vergisiz bir tutar gerekir. Ödemeye girin.",
  ),
  7937: data(
    "A company car ends before its first day. Correct the car's dates.",
    "Şirket aracının bitiş tarihi başlangıcından önce. Aracın tarihlerini düzeltin.",
  ),
  7938: data(
    "Free fuel is withdrawn before it was provided. Correct the car's fuel dates.",
    "Ücretsiz yakıt verilmeden önce geri çekilmiş. Aracın yakıt tarihlerini düzeltin.",
  ),
  7939: data(
    "A car's first registration is in the future. Correct the date.",
    "Aracın ilk tescil tarihi gelecekte. Tarihi düzeltin.",
  ),
  7952: system(
    "Two kinds of UTR are reported for the company.",
    "Şirket için iki tür UTR bildiriliyor.",
  ),
  7954: data(
    "A Freeport or Investment Zone NI letter needs the workplace postcode. Enter it on the employee's record.",
    "Freeport ya da Investment Zone NI harfi için iş yeri posta kodu gerekir. Çalışan kaydına girin.",
  ),
  7955: data(
    "NI letters B, E, I and T are only for women born up to 5 April 1961. Correct the letter or the date of birth.",
    "B, E, I ve T NI harfleri yalnız 5 Nisan 1961'e kadar doğan kadınlar içindir. Harfi ya da doğum tarihini düzeltin.",
  ),
  7956: data(
    "Parental bereavement pay in Northern Ireland needs the miscarriage indicator. Answer it in the bereavement pay details.",
    "Kuzey İrlanda'da ebeveyn yas ödeneği için iznin bir düşük (gebelik kaybı) nedeniyle olup olmadığı belirtilmelidir. SPBP bilgilerinde yanıtlayın.",
  ),
  7957: data(
    "Parental bereavement pay in Northern Ireland needs the workplace postcode. Enter it in the bereavement pay details.",
    "Kuzey İrlanda'da ebeveyn yas ödeneği için iş yeri posta kodu gerekir. SPBP bilgilerine girin.",
  ),
  7992: data(
    "A car with free fuel needs a fuel amount. Complete the car's details.",
    "Ücretsiz yakıtlı araç için yakıt tutarı gerekir. Araç bilgilerini tamamlayın.",
  ),
  7993: data(
    "A car benefit is reported without a car. Add the car to the employee's benefits.",
    "Araç yan hakkı, araç olmadan bildiriliyor. Aracı çalışanın yan haklarına ekleyin.",
  ),
  7995: CLASS_1A_MISSING,
  7997: CLASS_1A_MISSING,
  8002: CLASS_1A_MISSING,
  8004: CLASS_1A_MISSING,
  8015: data(
    "Private medical cover needs its cost to the employer. Enter it in the benefit.",
    "Özel sağlık sigortası için işverene maliyeti gerekir. Yan hak kaydına girin.",
  ),
  8017: CLASS_1A_MISSING,
  8019: CLASS_1A_MISSING,
  QV21: CLASS_1A_MISSING,
  QV22: CLASS_1A_MISSING,
  QV23: BENEFIT_TOTAL_MISSING,
  QV24: BENEFIT_TOTAL_MISSING,
};

type RecordField = keyof typeof recordEn.fields;

/** A field of the employee's record, by the name that it has there. */
const recordField = (field: RecordField, en: string, tr: string): TableMessage =>
  data(`“${recordEn.fields[field]}” ${en}`, `“${recordTr.fields[field]}” ${tr}`);

const personName = (field: RecordField) =>
  recordField(
    field,
    "must begin with a letter from A to Z and have at most 35 characters.",
    "A-Z arası bir harfle başlamalı ve en fazla 35 karakter olmalı.",
  );

/** A figure that HMRC doesn't take below zero. */
const yearToDate = (en: string, tr: string): TableMessage =>
  data(
    `The tax year's total of ${en} can't be below zero. Correct the payment or the opening figures.`,
    `Vergi yılının ${tr} toplamı sıfırın altında olamaz. Ödemeyi ya da devreden toplamları düzeltin.`,
  );
const statutoryPay = yearToDate("statutory pay", "yasal ödeme");
const pensionContributions = yearToDate("pension contributions", "emeklilik katkı payı");
const nationalInsurance = yearToDate("National Insurance", "National Insurance");

/** By the name of the FPS element. */
export const XSD_MSG: Readonly<Record<string, TableMessage>> = {
  EmployeeWorkplacePostcode: data(
    "The workplace postcode must be in capitals, with one space between its two halves.",
    "İş yeri posta kodu büyük harflerle ve iki yarısı arasında tek boşlukla yazılmalı.",
  ),
  EmployeeWorkplacePostcodeNIRE: data(
    "The workplace must have a Northern Ireland postcode, which begins with BT.",
    "İş yerinin BT ile başlayan bir Kuzey İrlanda posta kodu olmalı.",
  ),
  NINO: recordField(
    "nicNumber",
    "must be two letters, six digits and A, B, C or D.",
    "iki harf, altı rakam ve A, B, C ya da D harfinden oluşmalı.",
  ),
  Ttl: personName("title"),
  Fore: personName("firstName"),
  Sur: personName("lastName"),
  Line: recordField(
    "fullAddress",
    "takes lines of at most 35 characters that begin with a letter or a digit.",
    "satırları en fazla 35 karakter olmalı, harf ya da rakamla başlamalı.",
  ),
  UKPostcode: recordField(
    "postcode",
    "must be a UK postcode, like LS1 4AB.",
    "LS1 4AB gibi bir Birleşik Krallık posta kodu olmalı.",
  ),
  ForeignCountry: recordField(
    "foreignCountry",
    "must begin with a letter from A to Z and have at most 35 characters.",
    "A-Z arası bir harfle başlamalı ve en fazla 35 karakter olmalı.",
  ),
  BirthDate: recordField(
    "dateOfBirth",
    "is missing or not a real date.",
    "eksik ya da gerçek bir tarih değil.",
  ),
  PassportNumber: recordField(
    "passportNo",
    "can have at most 35 letters, digits and common punctuation marks.",
    "en fazla 35 harf, rakam ve yaygın noktalama işaretinden oluşabilir.",
  ),
  StartDate: recordField("dateStarted", "must be a real date.", "gerçek bir tarih olmalı."),
  LeavingDate: data(
    "HMRC doesn't take a leaving date from more than six tax years ago.",
    "HMRC altı vergi yılından eski bir ayrılış tarihini kabul etmez.",
  ),
  TaxablePay: yearToDate("taxable pay", "vergiye tabi ücret"),
  StudentLoansTD: yearToDate("student loan deductions", "öğrenim kredisi kesintisi"),
  PostgradLoansTD: yearToDate("postgraduate loan deductions", "lisansüstü kredisi kesintisi"),
  BenefitsTaxedViaPayrollYTD: yearToDate("payrolled benefits", "bordroya dahil yan hak"),
  EmpeePenContribnsPaidYTD: pensionContributions,
  EmpeePenContribnsNotPaidYTD: pensionContributions,
  GrossEarningsForNICsYTD: nationalInsurance,
  TotalEmpNICYTD: nationalInsurance,
  EmpeeContribnsYTD: nationalInsurance,
  SMPYTD: statutoryPay,
  SPPYTD: statutoryPay,
  SAPYTD: statutoryPay,
  ShPPYTD: statutoryPay,
  SPBPYTD: statutoryPay,
  SPBPNIREYTD: statutoryPay,
  SNCPYTD: statutoryPay,
  Price: data(
    "A company car's list price can't be below £1,000. Correct it in the employee's benefits.",
    "Şirket aracının liste fiyatı en az £1,000 olmalı. Çalışanın yan haklarında düzeltin.",
  ),
  AORef: data(
    "The Accounts Office reference must look like 123PA00012345. Correct it in the company settings.",
    "Accounts Office referansı 123PA00012345 biçiminde olmalı. Şirket ayarlarında düzeltin.",
  ),
};
