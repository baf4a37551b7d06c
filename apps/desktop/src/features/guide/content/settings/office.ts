/*
 * Builds five guide topics about running an office account: the team, the password, the
 * appearance, the modules and outgoing mail. They share one shape, in which where gives the path
 * on screen, before lists what to have ready, steps ends with an entry of kind "done", and checks
 * and faq hold the rules and exceptions. The modules topic takes its first step from a shared
 * constant instead of writing it out. Password refers to "set-team" and appearance to
 * "set-modules" by id, so renaming either id means editing those strings too. Both languages carry
 * the same bracketed keys, though Turkish word order may move them.
 */
import { defineTopic } from "../../topic.ts";
import { SWITCH_ON_MODULE } from "../steps.ts";

/**
 * The second item in before must come first in practice: the person picker offers employees of the
 * owner's own firm who have the right role and aren't in the team yet, and the first FAQ covers
 * the empty case. A company belongs to one member at a time, so giving A's company to B takes it
 * from A, after a warning. When a member is removed, open tasks about a company follow that
 * company, and the rest go to the owner. The seven-day, single-use link is written out in both
 * languages, so a new lifetime must be changed twice. Marks (2) and (3) in the tip belong to the
 * step's picture.
 */
export const team = defineTopic({
  id: "set-team",
  cat: "set",
  tags: ["settings", "account"],
  goTo: "companies",
  related: ["gs-bureau", "task-assign"],
  title: [
    "Add a team member and share out companies",
    "Ekip üyesi ekleme ve şirketleri paylaştırma",
  ],
  summary: [
    "Give a colleague their own sign-in and the companies that they look after.",
    "İş arkadaşınıza kendi girişini ve ilgileneceği şirketleri verin.",
  ],
  where: ["[[navigation.myteam]]", "[[myTeam.add]]"],
  before: [
    ["Only the account owner manages the team.", "Ekibi yalnızca hesap sahibi yönetir."],
    [
      "First add the colleague as an employee of your own firm, with the role [[myTeam.role]] and an email address.",
      "İş arkadaşınızı önce kendi firmanıza, [[myTeam.role]] rolü ve bir e-posta adresiyle çalışan olarak ekleyin.",
    ],
  ],
  steps: [
    {
      image: "set-team-1",
      title: ["Choose the person and their companies", "Kişiyi ve şirketlerini seçin"],
      text: [
        "In [[navigation.myteam]] choose [[myTeam.add]] (1). Pick the person, then tick at least one company.",
        "[[navigation.myteam]] sayfasında [[myTeam.add]] (1) düğmesine tıklayın. Kişiyi seçin, ardından en az bir şirketi işaretleyin.",
      ],
      tip: [
        "Later, [[myTeam.assign]] (2) hands out companies that nobody has, and [[myTeam.move]] in a member's menu (3) passes theirs on.",
        "Sonradan, kimsede olmayan şirketleri [[myTeam.assign]] (2) ile dağıtır; bir üyenin şirketlerini menüsündeki (3) [[myTeam.move]] ile başkasına verirsiniz.",
      ],
    },
    {
      title: ["Choose how they first sign in", "İlk girişin nasıl yapılacağını seçin"],
      text: [
        "Keep [[teamPassword.generate]], or untick it and enter a [[teamPassword.password]]. Then choose [[createTeamModal.create]].",
        "[[teamPassword.generate]] işaretli kalsın ya da işareti kaldırıp [[teamPassword.password]] girin. Sonra [[createTeamModal.create]] düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["Your colleague can sign in", "İş arkadaşınız giriş yapabilir"],
      text: [
        "They see the companies that you gave them. [[myTeam.activity]] on their card shows what they have done.",
        "Kendisine verdiğiniz şirketleri görür. Yaptığı işlemler kartındaki [[myTeam.activity]] altındadır.",
      ],
    },
  ],
  checks: [
    [
      "A company has one member at a time. You are warned before it is taken from another.",
      "Bir şirket aynı anda tek bir üyede olur. Şirket başka bir üyeden alınacaksa uyarılırsınız.",
    ],
    [
      "A temporary password must be replaced at the first sign-in.",
      "Geçici şifre ilk girişte değiştirilmelidir.",
    ],
    [
      "The emailed link works once, within seven days. After that, [[login.forgot.link]] on the sign-in page sends a new one.",
      "E-postadaki bağlantı yedi gün içinde bir kez kullanılabilir. Sonrasında giriş sayfasındaki [[login.forgot.link]] yenisini gönderir.",
    ],
  ],
  faq: [
    {
      q: [
        "Why does it say “[[createTeamModal.none]]”?",
        "Neden “[[createTeamModal.none]]” yazıyor?",
      ],
      a: [
        "Your own firm has no employee with the role [[myTeam.role]] who isn't in the team already. Add one, and come back.",
        "Kendi firmanızda [[myTeam.role]] rolünde olup henüz ekibe girmemiş bir çalışan yok. Önce onu ekleyin.",
      ],
    },
    {
      q: ["Who changed this?", "Bunu kim değiştirdi?"],
      a: [
        "[[companyDetails.activity.title]] in a company's details names who made its latest changes. [[myTeam.activity]] in [[navigation.myteam]] shows everything that one member has done.",
        "Şirketin ayrıntılarındaki [[companyDetails.activity.title]] bölümünde son değişiklikleri kimin yaptığı yazar. Bir üyenin yaptığı her şey [[navigation.myteam]] sayfasındaki [[myTeam.activity]] altındadır.",
      ],
    },
    {
      q: ["A member has forgotten their password.", "Bir üye şifresini unuttu."],
      a: [
        "Choose [[myTeam.password]] in their menu. They are signed out everywhere and told by email.",
        "Üyenin menüsünden [[myTeam.password]] seçin. Bütün oturumları kapanır ve kendisine e-postayla haber verilir.",
      ],
    },
    {
      q: [
        "Can two of us work on the same company or employee?",
        "Aynı şirkette ya da çalışanda iki kişi birlikte çalışabilir miyiz?",
      ],
      a: [
        "Yes. A save changes only the fields that you changed. Lists such as vans or absences are saved whole: if a colleague was faster, the form adds their entries to yours and asks you to check them.",
        "Evet. Kaydettiğinizde yalnızca sizin değiştirdiğiniz alanlar değişir. Vanlar ya da hastalık izinleri gibi listeler bütün olarak kaydedilir: bir iş arkadaşınız sizden önce kaydettiyse form onun kayıtlarını sizinkilere ekler ve kontrol etmenizi ister.",
      ],
    },
    {
      q: [
        "A colleague is leaving. What happens to their companies?",
        "Bir iş arkadaşım ayrılıyor. Şirketleri ne olacak?",
      ],
      a: [
        "Choose [[myTeam.remove]], and hand the companies to another member or leave them unassigned. Access ends at once. Open tasks about a company go to whoever gets it, and the others to you. The employee record and the activity stay.",
        "[[myTeam.remove]] seçin; şirketleri başka bir üyeye verin ya da atanmamış bırakın. Erişim hemen biter. Bir şirketle ilgili açık görevler o şirketi alana, diğerleri size geçer. Çalışan kaydı ve işlem geçmişi kalır.",
      ],
    },
  ],
});

/**
 * The main path asks for the current password, which a reader who has forgotten it can't give, so
 * the first step has a branch that starts from the sign-in page. After a change made here, this
 * device stays signed in and the others are signed out. That differs from a password set by the
 * owner in the team topic, where the member is signed out everywhere; keep the two descriptions
 * apart. The check on wrong passwords names neither a number of tries nor a length of wait,
 * because the sign-in page shows the time. The steps have no picture, so their text has no
 * numbered marks.
 */
export const password = defineTopic({
  id: "set-password",
  cat: "set",
  tags: ["settings", "account"],
  goTo: "settings",
  related: ["set-team"],
  title: ["Change or reset your password", "Şifre değiştirme ve sıfırlama"],
  summary: [
    "Choose a new password, also when you have forgotten the old one and can't sign in.",
    "Yeni bir şifre belirleyin; eski şifrenizi unutup giriş yapamıyorsanız sıfırlayın.",
  ],
  where: ["[[navigation.settings]]", "[[settings.tabs.general]]"],
  before: [["Your current password.", "Mevcut şifreniz."]],
  steps: [
    {
      title: ["Choose the new password", "Yeni şifreyi belirleyin"],
      text: [
        "In [[settings.tabs.general]], go to [[settings.passwordSettings]]. Enter your current password and, twice, the new one. Then choose [[auth.settings.changePassword.submit]].",
        "[[settings.tabs.general]] sekmesinde [[settings.passwordSettings]] bölümüne gidin. Mevcut şifrenizi ve iki kez yeni şifreyi girin. Sonra [[auth.settings.changePassword.submit]] düğmesine tıklayın.",
      ],
      branches: [
        {
          title: ["If you have forgotten it", "Şifrenizi unuttuysanız"],
          text: [
            "On the sign-in page choose [[login.forgot.link]] and enter your email address. The link that we send lets you choose a new one.",
            "Giriş sayfasında [[login.forgot.link]] seçip e-posta adresinizi girin. Gönderdiğimiz bağlantıyla yeni bir şifre belirlersiniz.",
          ],
        },
      ],
    },
    {
      kind: "done",
      title: ["The new password counts at once", "Yeni şifre hemen geçerli olur"],
      text: [
        "You stay signed in here, and are signed out on every other device.",
        "Bu cihazda oturumunuz açık kalır, diğer bütün cihazlarda kapanır.",
      ],
    },
  ],
  checks: [
    [
      "After too many wrong passwords you have to wait. The sign-in page shows for how long. A new password ends the wait.",
      "Çok sayıda yanlış şifreden sonra beklemeniz gerekir. Süre giriş sayfasında yazar. Yeni bir şifre belirlerseniz beklemeniz gerekmez.",
    ],
  ],
  faq: [
    {
      q: ["The email with the link doesn't come.", "Bağlantı e-postası gelmiyor."],
      a: [
        "Look in the spam folder, and check that you entered the address that you sign in with.",
        "İstenmeyen posta klasörüne bakın ve girişte kullandığınız adresi girdiğinizden emin olun.",
      ],
    },
    {
      q: ["A team member has forgotten their password.", "Bir ekip üyesi şifresini unuttu."],
      a: [
        "The account owner can set a new one: in [[navigation.myteam]], choose [[myTeam.password]] in the member's menu.",
        "Hesap sahibi yeni bir şifre verebilir: [[navigation.myteam]] sayfasında üyenin menüsünden [[myTeam.password]] seçin.",
      ],
    },
  ],
});

/**
 * The empty before list means that the reader needs nothing ready. The three entries in where go
 * from page to tab to section, narrowing at each level. The choice holds for one computer:
 * somebody who picks Turkish on one machine doesn't change a second one. Module switches work
 * differently, being saved for the account, so don't copy the wording between the two topics. The
 * FAQ explains why HMRC terms such as FPS and P45 stay in English, and the Turkish half keeps them
 * untranslated too; a translator should leave them as they are.
 */
export const appearance = defineTopic({
  id: "set-appearance",
  cat: "set",
  tags: ["settings"],
  goTo: "settings",
  related: ["set-modules"],
  title: ["Change the language or the theme", "Dili ve temayı değiştirme"],
  summary: [
    "Use Quorvex in English or Turkish, in light or dark colours.",
    "Quorvex'i İngilizce ya da Türkçe, açık ya da koyu renklerle kullanın.",
  ],
  where: ["[[navigation.settings]]", "[[settings.tabs.general]]", "[[settings.appearance.title]]"],
  before: [],
  steps: [
    {
      title: ["Choose how Quorvex looks", "Görünümü seçin"],
      text: [
        "Under [[settings.appearance.title]], choose the [[settings.appearance.language]], or turn on [[settings.appearance.dark]].",
        "[[settings.appearance.title]] bölümünde [[settings.appearance.language]] seçin ya da [[settings.appearance.dark]] anahtarını açın.",
      ],
    },
    {
      kind: "done",
      title: ["It changes at once", "Hemen değişir"],
      text: ["Only on this computer.", "Yalnızca bu bilgisayarda."],
    },
  ],
  checks: [
    [
      "Your colleagues and your clients keep the language that they chose.",
      "İş arkadaşlarınız ve müşterileriniz kendi seçtikleri dili kullanmaya devam eder.",
    ],
  ],
  faq: [
    {
      q: ["Why are some words always in English?", "Bazı sözcükler neden hep İngilizce?"],
      a: [
        "They are HMRC's own terms, such as FPS, P45 and Employment Allowance.",
        "Bunlar FPS, P45 ve Employment Allowance gibi HMRC'nin kendi terimleridir.",
      ],
    },
  ],
});

/**
 * SWITCH_ON_MODULE is a complete step kept in ../steps.ts, so rewording it there changes this
 * topic as well, and the "done" entry after it has to keep fitting its outcome. The summary names
 * five things to switch, and related has five ids to lead on to them, so a new module probably
 * needs both lists extended. Switches belong to one account: if one person turns on notes, a
 * colleague still doesn't see them. Switching off hides a module and keeps its data. A link to a
 * page whose module is off opens the modules page instead, and has to be followed again
 * afterwards.
 */
export const modules = defineTopic({
  id: "set-modules",
  cat: "set",
  tags: ["settings", "notes", "tasks", "documents", "calendar"],
  goTo: "modules",
  related: ["not-write", "task-assign", "doc-write", "doc-files", "cal-event"],
  title: ["Switch modules on and off", "Modülleri açma ve kapatma"],
  summary: [
    "Put notes, tasks, documents, files and the calendar in your menu, or hide them.",
    "Notları, görevleri, belgeleri, dosyaları ve takvimi menünüze ekleyin ya da gizleyin.",
  ],
  where: ["[[navigation.modules]]"],
  before: [["Payroll works without any module.", "Bordro için hiçbir modül gerekmez."]],
  steps: [
    SWITCH_ON_MODULE,
    {
      kind: "done",
      title: ["The module is in your menu", "Modül menünüzde"],
      text: [
        "You will find it under [[sidebar.myModules]]. The same switch hides it again.",
        "[[sidebar.myModules]] altında bulabilirsiniz. Aynı anahtar modülü yeniden gizler.",
      ],
    },
  ],
  checks: [
    ["A switch is saved at once, for your account.", "Anahtar, hesabınız için hemen kaydedilir."],
  ],
  faq: [
    {
      q: ["Is anything deleted when I switch one off?", "Modülü kapatınca bir şey silinir mi?"],
      a: [
        "No. Its data is there again when you switch it on.",
        "Hayır. Yeniden açtığınızda verileri yerindedir.",
      ],
    },
    {
      q: ["Why can't my colleague see the module?", "İş arkadaşım modülü neden göremiyor?"],
      a: [
        "Everybody has their own switches. They must switch it on themselves.",
        "Herkesin anahtarları ayrıdır. Modülü kendisi açmalıdır.",
      ],
    },
    {
      q: [
        "A link took me to [[navigation.modules]] instead of the page.",
        "Bir bağlantı, sayfa yerine [[navigation.modules]] sayfasını açtı.",
      ],
      a: [
        "That page's module is off. Switch it on, then follow the link again.",
        "O sayfanın modülü kapalı. Modülü açıp bağlantıya yeniden tıklayın.",
      ],
    },
  ],
});

/**
 * The text follows the mail server through three states. Saved without a test, it is pending and
 * not used; after a passed test it is active; after three failures in a row it needs attention and
 * Quorvex sends the mail again. Two failures followed by a success don't reach that limit. The
 * three is written out in both languages, so change both if the limit moves. Only setting the
 * server is reserved for the account owner, and the template step is optional and sits on a
 * different tab from the one in where. Marks restart with each picture: (1) is the host, then the
 * template name.
 */
export const mail = defineTopic({
  id: "set-mail",
  cat: "set",
  tags: ["settings", "account"],
  goTo: "settings",
  related: ["pay-payslips", "doc-share"],
  title: ["Send email from your own address", "Kendi adresinizden e-posta gönderme"],
  summary: [
    "Connect your mail server, and write templates for the messages that you send often.",
    "Posta sunucunuzu bağlayın ve sık gönderdiğiniz iletiler için şablon yazın.",
  ],
  where: ["[[navigation.settings]]", "[[settings.tabs.smtp]]"],
  before: [
    [
      "This is optional: without it, Quorvex sends your mail. Only the account owner can set the server.",
      "Bu isteğe bağlıdır: ayarlamazsanız e-postalarınızı Quorvex gönderir. Sunucuyu yalnızca hesap sahibi ayarlayabilir.",
    ],
    [
      "From your mail provider: the SMTP server's name, its port, a user name and a password.",
      "Posta sağlayıcınızdan: SMTP sunucusunun adı, portu, kullanıcı adı ve şifre.",
    ],
  ],
  steps: [
    {
      image: "set-mail-1",
      title: ["Enter the server and test it", "Sunucuyu girin ve deneyin"],
      text: [
        "On the [[settings.tabs.smtp]] tab enter the [[settings.smtp.host]] (1), the sign-in details and the [[settings.smtp.fromEmail]] (2). Choose [[settings.smtp.test]] (3): a test mail goes to you.",
        "[[settings.tabs.smtp]] sekmesinde [[settings.smtp.host]] (1), giriş bilgileri ve [[settings.smtp.fromEmail]] (2) alanlarını doldurun. [[settings.smtp.test]] (3) düğmesine tıklayın: size bir deneme iletisi gelir.",
      ],
    },
    {
      image: "set-mail-2",
      title: ["Write a template, if you like", "İsterseniz şablon yazın"],
      text: [
        "On [[settings.tabs.email]] choose [[settings.emailTab.add]]. Enter a name (1), a subject and the message. [[bodyEditor.variable]] (2) adds a name or a link that is filled in each time.",
        "[[settings.tabs.email]] sekmesinde [[settings.emailTab.add]] seçin. Ad (1), konu ve iletiyi yazın. [[bodyEditor.variable]] (2), her gönderimde doldurulan bir ad ya da bağlantı ekler.",
      ],
    },
    {
      kind: "done",
      title: ["Mail comes from your address", "E-postalar sizin adresinizden gider"],
      text: [
        "The server shows [[settings.smtp.status.active]]. Your templates are offered whenever you send by email.",
        "Sunucunun durumu [[settings.smtp.status.active]] olur. E-posta gönderirken şablonlarınız listelenir.",
      ],
    },
  ],
  checks: [
    [
      "The server is used only after it has passed a test.",
      "Sunucu ancak denemeden geçtikten sonra kullanılır.",
    ],
    [
      "After three failures in a row Quorvex sends your mail again, and the server shows [[settings.smtp.status.attention]].",
      "Üst üste üç hatadan sonra e-postalarınızı yeniden Quorvex gönderir ve sunucunun durumu [[settings.smtp.status.attention]] olur.",
    ],
  ],
  faq: [
    {
      q: [
        "The server refuses my password, but it is right.",
        "Şifrem doğru ama sunucu kabul etmiyor.",
      ],
      a: [
        "Some providers need an app password. Make one in your mail account and enter that.",
        "Bazı sağlayıcılar uygulama şifresi ister. Posta hesabınızda bir tane oluşturup onu girin.",
      ],
    },
    {
      q: [
        "Why does it say “[[settings.smtp.status.pending]]”?",
        "Neden “[[settings.smtp.status.pending]]” yazıyor?",
      ],
      a: [
        "The settings were saved without a test. Choose [[settings.smtp.test]].",
        "Ayarlar denenmeden kaydedilmiş. [[settings.smtp.test]] düğmesine tıklayın.",
      ],
    },
    {
      q: [
        "Can I use the mail server in our office?",
        "Büromuzdaki posta sunucusunu kullanabilir miyim?",
      ],
      a: [
        "Only if it can be reached from the internet by a domain name. IP addresses and private networks are refused.",
        "Yalnızca internetten bir alan adıyla erişilebiliyorsa. IP adresleri ve özel ağlar kabul edilmez.",
      ],
    },
  ],
});
