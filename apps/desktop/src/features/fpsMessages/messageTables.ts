/** What a clerk reads for each business rule and each element that HMRC's validation can refuse. */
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
const BENEFIT_TOTAL_MISSING = system(
  "Benefits are reported without the total of payrolled benefits.",
  "Yan haklar, bordroya dahil yan hak toplamı olmadan bildiriliyor.",
);

/** By rule number. Numbers that start with QV are rules of HMRC's guide that have no number of their own. */
export const SCHEMATRON_MSG: Readonly<Record<string, TableMessage>> = {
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
  7829: data(
    "A new starter needs two address lines. Complete the employee's address.",
    "Yeni başlayan çalışan için iki adres satırı gerekir. Adresi tamamlayın.",
  ),
  7846: data(
    "The partner needs a first name. Enter it in the Shared Parental Pay details.",
    "Eşin adı gerekli. ShPP bilgilerine girin.",
  ),
  7849: data(
    "NI letters B, E, I and T can't be used for a man. Correct the letter or the gender.",
    "B, E, I ve T NI harfleri erkekler için kullanılamaz. Harfi ya da cinsiyeti düzeltin.",
  ),
  7876: data(
    "The date on which the PAYE scheme ceased can't be in the future. Correct it in the company settings.",
    "PAYE kapanış tarihi gelecekte olamaz. Şirket ayarlarında düzeltin.",
  ),
  7882: data(
    "The company's UTR is not valid. Check it in the company settings.",
    "Şirketin UTR numarası geçersiz. Şirket ayarlarında kontrol edin.",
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
    "Kuzey İrlanda'da ebeveyn yas ödemesi için düşük göstergesi gerekir. SPBP bilgilerinde yanıtlayın.",
  ),
  7957: data(
    "Parental bereavement pay in Northern Ireland needs the workplace postcode. Enter it in the bereavement pay details.",
    "Kuzey İrlanda'da ebeveyn yas ödemesi için iş yeri posta kodu gerekir. SPBP bilgilerine girin.",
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
  QV01: system(
    "The submission was checked against the rules of another tax year.",
    "Gönderim başka bir vergi yılının kurallarıyla denetlendi.",
  ),
  QV02: data(
    "A ceased PAYE scheme must be reported with its date. Check the company settings.",
    "Kapanan PAYE kaydı tarihiyle bildirilmelidir. Şirket ayarlarını kontrol edin.",
  ),
  QV11: data(
    "The date of birth is missing. Enter it on the employee's record.",
    "Doğum tarihi eksik. Çalışan kaydına girin.",
  ),
  QV12: data(
    "The date of birth is in the future. Correct it on the employee's record.",
    "Doğum tarihi gelecekte. Çalışan kaydında düzeltin.",
  ),
  QV13: system(
    "The same NI letter is reported twice for one employment.",
    "Aynı NI harfi bir istihdam için iki kez bildiriliyor.",
  ),
  QV14: data(
    "A seconded worker or new pensioner can't have a starter declaration. Correct the starter details.",
    "Geçici görevli ya da yeni emekli için işe giriş beyanı olamaz. İşe giriş bilgilerini düzeltin.",
  ),
  QV15: data(
    "A director needs an NIC method. Choose it in the director settings.",
    "Direktör için NIC yöntemi gerekir. Direktör ayarlarında seçin.",
  ),
  QV16: data(
    "A changed payroll ID needs the new ID. Enter it on the employee's record.",
    "Değişen bordro numarası için yenisi gerekir. Çalışan kaydına girin.",
  ),
  QV17: data(
    "When a PAYE scheme ceases, everybody needs a leaving date. Mark the employee as a leaver.",
    "PAYE kapanırken herkesin ayrılış tarihi olmalı. Çalışanı ayrıldı olarak işaretleyin.",
  ),
  QV18: data(
    "A payment can have only one trivial commutation lump sum of each type. Combine them.",
    "Bir ödemede her türden yalnız bir toplu emeklilik ödemesi olabilir. Bunları birleştirin.",
  ),
  QV21: CLASS_1A_MISSING,
  QV22: CLASS_1A_MISSING,
  QV23: BENEFIT_TOTAL_MISSING,
  QV24: BENEFIT_TOTAL_MISSING,
};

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
  NINO: data(
    "The National Insurance number must be two letters, six digits and A, B, C or D.",
    "NI numarası iki harf, altı rakam ve A, B, C ya da D harfinden oluşmalı.",
  ),
  UKPostcode: data(
    "The employee's postcode is not a UK postcode. Correct the address.",
    "Çalışanın posta kodu bir Birleşik Krallık posta kodu değil. Adresi düzeltin.",
  ),
  BirthDate: data(
    "The date of birth is missing or not a real date.",
    "Doğum tarihi eksik ya da geçerli değil.",
  ),
  Fore: data(
    "The first name is too long or has characters that HMRC doesn't take.",
    "Ad çok uzun ya da HMRC'nin kabul etmediği karakterler içeriyor.",
  ),
  Sur: data(
    "The last name is too long or has characters that HMRC doesn't take.",
    "Soyadı çok uzun ya da HMRC'nin kabul etmediği karakterler içeriyor.",
  ),
  AORef: data(
    "The Accounts Office reference must look like 123PA00012345. Correct it in the company settings.",
    "Accounts Office referansı 123PA00012345 biçiminde olmalı. Şirket ayarlarında düzeltin.",
  ),
};
