/*
 * Gives every audit action its headline in English and Turkish. It is a plain table, and the code
 * that makes headlines looks the action up in it. {name} marks where the subject's name goes, and
 * a title without it leaves the name to be shown beside the headline. Some keys are only the end
 * of an action: "public-link.viewed" stands for the links of payslips and P45s alike. The table's
 * type demands a title for each current action, and lets any other text be looked up, with
 * undefined as a possible answer.
 */
import type { TitledAction } from "@quorvex/contracts/auditActions";
import type { Language } from "../../shared/i18n/dictionary.ts";

/**
 * Both languages are required, so a title written in only one doesn't compile. {name} may stand
 * elsewhere in the other language, as in "Document {name} archived" and "{name} belgesi
 * arşivlendi", but it has to be in both or in neither. Otherwise the name would be part of the
 * headline in one language and stand beside it in the other. A title that ends in ": {name}" is
 * also shown without that ending, with the name apart: "Email template created" and "Ann".
 */
type Title = Record<Language, string>;

/**
 * The titles of the audit actions, also of those that only older rows have. They are apart from the feature's texts
 * because the keys hold dots.
 */
export const auditTitles: Record<TitledAction, Title> & Partial<Record<string, Title>> = {
  "auth.email.verified": { en: "Email address confirmed", tr: "E-posta adresi doğrulandı" },
  "auth.email.link-sent": { en: "Confirmation link sent", tr: "Doğrulama bağlantısı gönderildi" },
  "auth.logout": { en: "Signed out", tr: "Çıkış yapıldı" },
  "auth.password.changed": { en: "Password changed", tr: "Şifre değiştirildi" },
  "auth.password.reset": { en: "Password reset", tr: "Şifre sıfırlandı" },
  "auth.password.reset-requested": {
    en: "Password reset requested",
    tr: "Şifre sıfırlama istendi",
  },
  "auth.unverified-account.deleted": {
    en: "Unconfirmed account deleted",
    tr: "Doğrulanmamış hesap silindi",
  },
  "email.template.created": {
    en: "Email template created: {name}",
    tr: "E-posta şablonu oluşturuldu: {name}",
  },
  "email.template.deleted": {
    en: "Email template deleted: {name}",
    tr: "E-posta şablonu silindi: {name}",
  },
  "email.template.updated": {
    en: "Email template changed: {name}",
    tr: "E-posta şablonu değiştirildi: {name}",
  },
  "module.activated": { en: "Module switched on: {name}", tr: "Modül açıldı: {name}" },
  "module.deactivated": { en: "Module switched off: {name}", tr: "Modül kapatıldı: {name}" },
  "settings.mail-server.deleted": { en: "Mail server removed", tr: "Posta sunucusu kaldırıldı" },
  "settings.mail-server.disabled": {
    en: "Mail server switched off",
    tr: "Posta sunucusu kapatıldı",
  },
  "settings.mail-server.enabled": { en: "Mail server switched on", tr: "Posta sunucusu açıldı" },
  "settings.mail-server.tested": { en: "Mail server tested", tr: "Posta sunucusu test edildi" },
  "settings.mail-server.updated": { en: "Mail server changed", tr: "Posta sunucusu değiştirildi" },
  "team.password.changed-by-agent": {
    en: "Password set by the owner: {name}",
    tr: "Şifre hesap sahibince belirlendi: {name}",
  },
  "team.password.changed-by-self": {
    en: "Own password changed: {name}",
    tr: "Kendi şifresini değiştirdi: {name}",
  },
  "benefit.created": { en: "Benefit added", tr: "Yan hak eklendi" },
  "benefit.deleted": { en: "Benefit deleted", tr: "Yan hak silindi" },
  "benefit.updated": { en: "Benefit changed", tr: "Yan hak değiştirildi" },
  "company.archive.opened": {
    en: "Archive opened by the previous agent",
    tr: "Arşiv önceki büro tarafından açıldı",
  },
  "company.archive.revoked": { en: "Archive access ended", tr: "Arşiv erişimi sona erdi" },
  "company.created": { en: "Company created", tr: "Şirket oluşturuldu" },
  "company.deleted": { en: "Company removed", tr: "Şirket kaldırıldı" },
  "company.holiday-year.updated": { en: "Holiday year changed", tr: "İzin yılı değiştirildi" },
  "company.ni-association.updated": {
    en: "Associated companies changed",
    tr: "İlişkili şirketler değiştirildi",
  },
  "company.payroll-id-settings.updated": {
    en: "Payroll ID numbering changed",
    tr: "Bordro numaralandırması değiştirildi",
  },
  "company.pension-scheme.updated": {
    en: "Pension relief method changed",
    tr: "Emeklilik vergi indirimi yöntemi değiştirildi",
  },
  "company.scheme-ceased.reset": {
    en: "End of the PAYE scheme withdrawn",
    tr: "PAYE kaydının kapanışı geri alındı",
  },
  "company.scheme-ceased.updated": {
    en: "End of the PAYE scheme recorded",
    tr: "PAYE kaydının kapanışı kaydedildi",
  },
  "company.status.changed": { en: "Company status changed", tr: "Şirket durumu değiştirildi" },
  "company.updated": { en: "Company details changed", tr: "Şirket bilgileri değiştirildi" },
  "company.transfer.accepted": { en: "Transfer accepted", tr: "Devir kabul edildi" },
  "company.transfer.approved": { en: "Transfer approved", tr: "Devir onaylandı" },
  "company.transfer.blocked": { en: "Transfer blocked", tr: "Devir engellendi" },
  "company.transfer.cancelled": { en: "Transfer cancelled", tr: "Devir iptal edildi" },
  "company.transfer.claim-banned": {
    en: "Transfer claims suspended",
    tr: "Devir talepleri askıya alındı",
  },
  "company.transfer-code.created": { en: "Transfer code created", tr: "Devir kodu oluşturuldu" },
  "company.transfer.completed": { en: "Transfer completed", tr: "Devir tamamlandı" },
  "company.transfer.disputed": { en: "Transfer disputed", tr: "Devre itiraz edildi" },
  "company.transfer.drafted": { en: "Transfer drafted", tr: "Devir taslağı hazırlandı" },
  "company.transfer.expired": { en: "Transfer expired", tr: "Devrin süresi doldu" },
  "company.transfer.rejected": { en: "Transfer rejected", tr: "Devir reddedildi" },
  "company.transfer.requested": { en: "Transfer requested", tr: "Devir istendi" },
  "company.transfer.revert-requested": {
    en: "Reversal of the transfer requested",
    tr: "Devrin geri alınması istendi",
  },
  "company.transfer.reverted": { en: "Transfer reversed", tr: "Devir geri alındı" },
  "document.archived": { en: "Document {name} archived", tr: "{name} belgesi arşivlendi" },
  "document.client-visibility.changed": {
    en: "Phone app access to {name} changed",
    tr: "{name} için telefon erişimi değiştirildi",
  },
  "document.cloned": { en: "Document {name} copied", tr: "{name} belgesi kopyalandı" },
  "document.created": { en: "Document {name} created", tr: "{name} belgesi oluşturuldu" },
  "document.deleted": { en: "Document {name} deleted", tr: "{name} belgesi silindi" },
  "document.finalized": { en: "Document {name} finalised", tr: "{name} belgesi kesinleştirildi" },
  "document.folder.moved": { en: "Document {name} moved", tr: "{name} belgesi taşındı" },
  "document.shared": { en: "Document {name} shared", tr: "{name} belgesi paylaşıldı" },
  "document.unshared": {
    en: "Document {name} no longer shared",
    tr: "{name} belgesinin paylaşımı kaldırıldı",
  },
  "document.updated": { en: "Document {name} changed", tr: "{name} belgesi değiştirildi" },
  "folder.created": { en: "Folder {name} created", tr: "{name} klasörü oluşturuldu" },
  "folder.deleted": { en: "Folder {name} deleted", tr: "{name} klasörü silindi" },
  "folder.shared": { en: "Folder {name} shared", tr: "{name} klasörü paylaşıldı" },
  "folder.unshared": {
    en: "Folder {name} no longer shared",
    tr: "{name} klasörünün paylaşımı kaldırıldı",
  },
  "folder.updated": { en: "Folder {name} changed", tr: "{name} klasörü değiştirildi" },
  "email.failed": { en: "Email couldn't be sent", tr: "E-posta gönderilemedi" },
  "email.retried": { en: "Email sent again", tr: "E-posta yeniden gönderildi" },
  "email.sent": { en: "Email sent", tr: "E-posta gönderildi" },
  "employee.created": { en: "Employee {name} added", tr: "{name} çalışan olarak eklendi" },
  "employee.deleted": { en: "Employee {name} removed", tr: "{name} adlı çalışan silindi" },
  "employee.deletion.rejected": {
    en: "Removal of {name} declined",
    tr: "{name} için kaldırma talebi reddedildi",
  },
  "employee.deletion.requested": {
    en: "Removal of {name} requested",
    tr: "{name} için kaldırma istendi",
  },
  "employee.leaver.cancelled": {
    en: "Leaving details of {name} cancelled",
    tr: "{name} için ayrılış iptal edildi",
  },
  "employee.leaver.marked": {
    en: "{name} marked as a leaver",
    tr: "{name} ayrılan olarak işaretlendi",
  },
  "employee.payroll-id.not-received": {
    en: "Payroll ID of {name} confirmed as never sent",
    tr: "{name} için bordro numarasının gönderilmediği onaylandı",
  },
  "employee.restored": { en: "Employee {name} restored", tr: "{name} adlı çalışan geri alındı" },
  "employee.p45.shared": { en: "P45 of {name} sent", tr: "{name} için P45 gönderildi" },
  "employee.p45.generated": { en: "P45 of {name} made", tr: "{name} için P45 oluşturuldu" },
  "employee.p60.shared": { en: "P60 of {name} sent", tr: "{name} için P60 gönderildi" },
  "employee.p60.generated": { en: "P60 of {name} made", tr: "{name} için P60 oluşturuldu" },
  "employee.updated": { en: "Details of {name} changed", tr: "{name} için bilgiler değiştirildi" },
  "employee.ni-aggregation.updated": {
    en: "NI aggregation of {name} changed",
    tr: "{name} için NI birleştirmesi değiştirildi",
  },
  "employee.payroll-id.changed": {
    en: "Payroll ID of {name} changed",
    tr: "{name} için bordro numarası değiştirildi",
  },
  "employee.pay-frequency.changed": {
    en: "Pay frequency of {name} changed",
    tr: "{name} için ödeme sıklığı değiştirildi",
  },
  "employee.auto-pension-paid.updated": {
    en: "Automatic pension payment of {name} changed",
    tr: "{name} için otomatik emeklilik ödemesi değiştirildi",
  },
  "employee.car-benefits.updated": {
    en: "Company car of {name} changed",
    tr: "{name} için şirket aracı değiştirildi",
  },
  "employee.company-vans.updated": {
    en: "Company van of {name} changed",
    tr: "{name} için şirket vanı değiştirildi",
  },
  "employee.director-settings.updated": {
    en: "Director settings of {name} changed",
    tr: "{name} için direktör ayarları değiştirildi",
  },
  "employee.flexible-pension-payments.updated": {
    en: "Flexible pension payments of {name} changed",
    tr: "{name} için esnek emeklilik ödemeleri değiştirildi",
  },
  "employee.partner-details.updated": {
    en: "Shared parental details of {name} changed",
    tr: "{name} için paylaşımlı ebeveyn ödeneği (ShPP) bilgileri değiştirildi",
  },
  "employee.pension-settings.updated": {
    en: "Pension settings of {name} changed",
    tr: "{name} için emeklilik ayarları değiştirildi",
  },
  "employee.trivial-commutation-payments.updated": {
    en: "Trivial commutation payments of {name} changed",
    tr: "{name} için toplu emeklilik ödemeleri değiştirildi",
  },
  "employee.working-days.updated": {
    en: "Working days of {name} changed",
    tr: "{name} için çalışma günleri değiştirildi",
  },
  "kill-progress": {
    en: "Statutory payment of {name} ended",
    tr: "{name} için yasal ödeme sonlandırıldı",
  },
  "employee.statutory-adoption-pay.updated": {
    en: "Statutory Adoption Pay of {name} changed",
    tr: "{name} için evlat edinme ödeneği (SAP) değiştirildi",
  },
  "employee.statutory-maternity-pay.updated": {
    en: "Statutory Maternity Pay of {name} changed",
    tr: "{name} için doğum ödeneği (SMP) değiştirildi",
  },
  "employee.statutory-neonatal-care-pay.updated": {
    en: "Statutory Neonatal Care Pay of {name} changed",
    tr: "{name} için yenidoğan bakım ödeneği (SNCP) değiştirildi",
  },
  "employee.statutory-parental-bereavement-pay.updated": {
    en: "Statutory Parental Bereavement Pay of {name} changed",
    tr: "{name} için ebeveyn yas ödeneği (SPBP) değiştirildi",
  },
  "employee.statutory-paternity-pay.updated": {
    en: "Statutory Paternity Pay of {name} changed",
    tr: "{name} için babalık ödeneği (SPP) değiştirildi",
  },
  "employee.statutory-sick-pay.updated": {
    en: "Statutory Sick Pay of {name} changed",
    tr: "{name} için hastalık ödeneği (SSP) değiştirildi",
  },
  "eps.accepted": { en: "EPS accepted by HMRC", tr: "EPS HMRC tarafından kabul edildi" },
  "eps.failed": { en: "EPS couldn't be sent", tr: "EPS gönderilemedi" },
  "eps.rejected": { en: "EPS rejected by HMRC", tr: "EPS HMRC tarafından reddedildi" },
  "eps.submitted": { en: "EPS sent to HMRC", tr: "EPS HMRC'ye gönderildi" },
  "fps.accepted": { en: "FPS accepted by HMRC", tr: "FPS HMRC tarafından kabul edildi" },
  "fps.failed": { en: "FPS couldn't be sent", tr: "FPS gönderilemedi" },
  "fps.rejected": { en: "FPS rejected by HMRC", tr: "FPS HMRC tarafından reddedildi" },
  "fps.submitted": { en: "FPS sent to HMRC", tr: "FPS HMRC'ye gönderildi" },
  "eps.created": { en: "EPS prepared", tr: "EPS hazırlandı" },
  "eps.settings.updated": { en: "EPS settings changed", tr: "EPS ayarları değiştirildi" },
  "event.created": { en: "Event {name} created", tr: "{name} etkinliği oluşturuldu" },
  "event.deleted": { en: "Event {name} deleted", tr: "{name} etkinliği silindi" },
  "event.moved": { en: "Event {name} moved", tr: "{name} etkinliği taşındı" },
  "event.note.added": { en: "Note added to {name}", tr: "{name} için not eklendi" },
  "event.note.deleted": { en: "Note deleted from {name}", tr: "{name} için not silindi" },
  "event.updated": { en: "Event {name} changed", tr: "{name} etkinliği değiştirildi" },
  "file.client-visibility.changed": {
    en: "Phone app access to {name} changed",
    tr: "{name} için telefon erişimi değiştirildi",
  },
  "file.deleted": { en: "File {name} deleted", tr: "{name} dosyası silindi" },
  "file.downloaded": { en: "File {name} downloaded", tr: "{name} dosyası indirildi" },
  "file.quota.exceeded": {
    en: "Upload refused: storage is full",
    tr: "Yükleme reddedildi: depolama dolu",
  },
  "file.renamed": { en: "File renamed to {name}", tr: "Dosyanın adı {name} oldu" },
  "file.shared": { en: "File {name} shared", tr: "{name} dosyası paylaşıldı" },
  "file.unshared": {
    en: "File {name} no longer shared",
    tr: "{name} dosyasının paylaşımı kaldırıldı",
  },
  "file.uploaded": { en: "File {name} uploaded", tr: "{name} dosyası yüklendi" },
  "file.upload.failed": { en: "Upload of {name} failed", tr: "{name} yüklenemedi" },
  "file.folder.created": { en: "Folder {name} created", tr: "{name} klasörü oluşturuldu" },
  "file.folder.deleted": { en: "Folder {name} deleted", tr: "{name} klasörü silindi" },
  "file.folder.moved": { en: "File {name} moved", tr: "{name} dosyası taşındı" },
  "file.folder.updated": { en: "Folder {name} changed", tr: "{name} klasörü değiştirildi" },
  "mobile.contact.removed": {
    en: "Phone app contact removed",
    tr: "Telefon uygulaması yetkilisi kaldırıldı",
  },
  "mobile.owner.approved": {
    en: "Phone app owner approved",
    tr: "Telefon uygulamasında işletme sahibi onaylandı",
  },
  "mobile.owner.rejected": {
    en: "Phone app owner rejected",
    tr: "Telefon uygulamasında işletme sahibi reddedildi",
  },
  "mobile.permissions.changed": {
    en: "Phone app permissions changed",
    tr: "Telefon uygulaması yetkileri değiştirildi",
  },
  "note.created": { en: "Note {name} created", tr: "{name} notu oluşturuldu" },
  "note.deleted": { en: "Note {name} deleted", tr: "{name} notu silindi" },
  "note.updated": { en: "Note {name} changed", tr: "{name} notu değiştirildi" },
  "payroll.batch.completed": { en: "Pay run completed", tr: "Bordro tamamlandı" },
  "payroll.batch.created": { en: "Pay run created", tr: "Bordro oluşturuldu" },
  "payroll.batch.discarded": { en: "Pay run discarded", tr: "Bordro silindi" },
  "payroll.batch.final-submission": {
    en: "Final submission choice changed",
    tr: "Son gönderim seçimi değiştirildi",
  },
  "payroll.batch.payslip-html": { en: "Payslips stored", tr: "Maaş pusulaları kaydedildi" },
  "payroll.batch.published": {
    en: "Payslips published to the phone app",
    tr: "Maaş pusulaları telefon uygulamasında yayımlandı",
  },
  "payroll.batch.revalidated": { en: "Pay run checked again", tr: "Bordro yeniden kontrol edildi" },
  "payroll.batch.shared": { en: "Pay run summary sent", tr: "Bordro özeti gönderildi" },
  "payroll.batch.stuck.abandon": {
    en: "Stuck submission abandoned",
    tr: "Takılan gönderim taslağa alındı",
  },
  "payroll.batch.stuck.received": {
    en: "Stuck submission marked as received by HMRC",
    tr: "Takılan gönderim HMRC'ye ulaşmış sayıldı",
  },
  "payroll.batch.stuck.resend": {
    en: "Stuck submission sent again",
    tr: "Takılan gönderim yeniden gönderildi",
  },
  "payroll.created": { en: "Payment recorded", tr: "Ödeme kaydedildi" },
  "payroll.holiday-history.imported": {
    en: "Holiday history imported",
    tr: "İzin geçmişi içe aktarıldı",
  },
  "payroll.holiday-plan.updated": {
    en: "Planned holiday changed",
    tr: "Planlı izin değiştirildi",
  },
  "payroll.payslip.shared": { en: "Payslip sent", tr: "Maaş pusulası gönderildi" },
  "payroll.payslip-link.generated": {
    en: "Payslip link created",
    tr: "Maaş pusulası bağlantısı oluşturuldu",
  },
  "payroll.payslip-link.revoked": {
    en: "Payslip link revoked",
    tr: "Maaş pusulası bağlantısı iptal edildi",
  },
  "payroll.publication.held": {
    en: "Publication of payslips held",
    tr: "Maaş pusulalarının yayımı bekletildi",
  },
  "payroll.publication.released": {
    en: "Publication of payslips released",
    tr: "Maaş pusulalarının yayımı serbest bırakıldı",
  },
  "payroll.timesheet.applied": { en: "Timesheet applied", tr: "Puantaj uygulandı" },
  "payroll.timesheet.discarded": { en: "Timesheet discarded", tr: "Puantaj iptal edildi" },
  "payroll.timesheet.previewed": { en: "Timesheet previewed", tr: "Puantaj önizlendi" },
  "payroll.timesheet.uploaded": { en: "Timesheet uploaded", tr: "Puantaj yüklendi" },
  "payroll.timesheet-mapping.deleted": {
    en: "Timesheet layout deleted",
    tr: "Puantaj düzeni silindi",
  },
  "payroll.timesheet-mapping.renamed": {
    en: "Timesheet layout renamed",
    tr: "Puantaj düzeni yeniden adlandırıldı",
  },
  "pension.batch-payment.made": {
    en: "Pension contributions marked as paid",
    tr: "Emeklilik katkı payları ödendi olarak işaretlendi",
  },
  "pension.payment.made": {
    en: "Pension contribution marked as paid",
    tr: "Emeklilik katkı payı ödendi olarak işaretlendi",
  },
  "support.ticket.closed": { en: "Support ticket closed", tr: "Destek talebi kapatıldı" },
  "support.ticket.created": { en: "Support ticket opened", tr: "Destek talebi açıldı" },
  "support.ticket.replied": { en: "Support ticket answered", tr: "Destek talebi yanıtlandı" },
  "support.ticket-status.changed": {
    en: "Support ticket's status changed",
    tr: "Destek talebinin durumu değişti",
  },
  "task.canceled": { en: "Task {name} cancelled", tr: "{name} görevi iptal edildi" },
  "task.comment.added": { en: "Comment added to {name}", tr: "{name} için yorum eklendi" },
  "task.comment.deleted": { en: "Comment deleted from {name}", tr: "{name} için yorum silindi" },
  "task.created": { en: "Task {name} created", tr: "{name} görevi oluşturuldu" },
  "task.deleted": { en: "Task {name} deleted", tr: "{name} görevi silindi" },
  "task.status.changed": { en: "Status of {name} changed", tr: "{name} görevinin durumu değişti" },
  "task.updated": { en: "Task {name} changed", tr: "{name} görevi değiştirildi" },
  "team.company.assigned": { en: "Team assignment changed", tr: "Ekip ataması değiştirildi" },
  "team.removed": { en: "Team member removed", tr: "Ekip üyesi kaldırıldı" },
  "team.removed-with-transfer": {
    en: "Team member removed and companies reassigned",
    tr: "Ekip üyesi kaldırıldı ve şirketleri yeniden atandı",
  },
  "public-link.created": { en: "Protected link created", tr: "Korumalı bağlantı oluşturuldu" },
  "public-link.generated": { en: "Protected link created", tr: "Korumalı bağlantı oluşturuldu" },
  "public-link.revoked": { en: "Protected links revoked", tr: "Korumalı bağlantılar iptal edildi" },
  "public-link.viewed": { en: "Protected link opened", tr: "Korumalı bağlantı açıldı" },
  "public-link.unlocked": {
    en: "Protected link unlocked",
    tr: "Korumalı bağlantının kilidi açıldı",
  },
  "public-link.unlock-failed": {
    en: "Wrong answer at a protected link",
    tr: "Korumalı bağlantıda yanlış yanıt verildi",
  },
  "public-link.downloaded": {
    en: "Downloaded through a protected link",
    tr: "Korumalı bağlantıdan indirildi",
  },
  "public-link.locked": {
    en: "Protected link locked after wrong answers",
    tr: "Korumalı bağlantı yanlış yanıtlar sonrası kilitlendi",
  },
};
