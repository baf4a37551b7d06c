/** What to do when a new record has a number or an address of a record that the user can't see. The record isn't named. */

export const NINO_ELSEWHERE = {
  tr: "Bu PAYE referansını kullanan başka bir şirkette bu NI numarasına sahip biri var. Bordroyu önceden başka bir büro yaptıysa o bürodan şirketi devretmesini ya da devre dışı bırakmasını isteyin. Yapmadıysa iki numarayı da kontrol edin.",
  en: "Another company with this PAYE reference has somebody with this NI number. If another office ran this payroll, ask it to hand the company over or to deactivate it. Otherwise, check both numbers.",
};

export const EMAIL_ELSEWHERE = {
  tr: "Bu e-posta adresi başka bir kayıtta var. Bu kişi daha önce burada çalıştıysa adresi önce o kayıttan silin ya da burada boş bırakın.",
  en: "Another record has this email address. If this person worked here before, remove it there first, or leave it empty here.",
};
