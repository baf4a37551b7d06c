/**
 * What people call the topics. Each group belongs to the topics whose title has its first phrase. A word
 * counts in any form and place ("quit" finds "my cook is quitting"), so a phrase is needed only where
 * its words say nothing alone, such as "day off". `app/guideSearch.test.ts` has real questions.
 */
const PHRASES = {
  "first day as a new employer": `
    never done payroll, new to payroll, first time, beginner, how do i start, where do i
    begin, i am new, i am self employed, register as an employer, set up payroll, hmrc letter
    hasn't come, employ a nanny, net wage, amount in hand,
    ilk defa bordro, ilk kez, nereden başlarım, yeni işveren, hmrc mektubu gelmedi, dadı,
    net ücrette anlaştık`,
  "first day as a bureau": `
    i am an accountant, bookkeeper, practice,
    muhasebeciyim`,
  "add a company": `
    new client, take on a client, delete a company, delete a client, sole trader, limited
    company, partnership,
    yeni müşteri, müşteri ekle, müşteri sil, şirketi sil, şahıs işletmesi, paye referansı`,
  "agent details": `
    agent id, agent code,
    agent kodu, temsilci kodu`,
  "other software": `
    another program, payroll system, used before, year to date, earned so far this year,
    yazılım değiştirme, başka program, devir rakamları, bu yıl kazandığı`,
  dashboard: `
    due today, due this week, which clients, deadline, important dates, what is next, alerts,
    ne zaman ne yapmam gerekiyor, son tarihler, son gün`,
  "new employee with a p45": `
    starter, joiner, hire somebody, take somebody on, took somebody on, first employee, take
    on staff, new worker, somebody starts, started work, started in the middle of the month,
    starting halfway through the month, first pay, rehire, trial shift, passport,
    çalışan ekle, yeni personel, yeni işçi, eleman aldım, işe aldım, işe giriş, işe başladı,
    ay ortasında başladı, ilk maaş`,
  "new employee without a p45": `
    no p45, doesn't have a p45, new employee has not got a p45, did not give me a p45, lost
    p45, p46, starter checklist, starter declaration, starter form, first job, apprentice, no
    national insurance number, no ni number,
    p45 yok, p45 vermedi, p45 getirmedi, çırak`,
  "import employees": `
    spreadsheet, staff list, upload employees, type them all in, add people from a list,
    personel listesi, excelden aktar, tek tek`,
  "pay name or address": `
    pay rise, give somebody a pay rise, raise, salary increase, more money an hour, change the
    hourly rate, change salary, changes to part time, works fewer hours, works less, moved
    house, moved to a new flat, new address, married, divorced, surname, wrong ni number,
    pensioner, state pension age,
    zam, zammı, maaş artışı, saat ücretini değiştir, ücreti arttı, taşındı, yeni adres,
    evlendi, soyadı`,
  "tax code": `
    coding notice, p6, p9, 1257l, emergency tax, taxed, tax refund, more than his wages,
    vergi iadesi, çok vergi, fazla vergi`,
  "student loan": `
    university, sl1,
    öğrenci kredisi, üniversite`,
  "pay frequency": `
    weekly to monthly, paid every week but wants monthly, weekly instead of monthly,
    fortnightly, every two weeks, every week,
    haftalıktan aylığa, aylık ödeme, haftalık ödeme`,
  "payroll id": `
    payroll number, employee number,
    sicil`,
  "company director": `
    owner, myself, my own salary, dividend,
    temettü, işletme sahibi, kendime maaş`,
  "off-payroll": `
    contractor, employed or self-employed, freelancer, subcontractor, invoices me, deemed
    employee,
    yüklenici, serbest çalışan, fatura kesiyor`,
  "two jobs": `
    second job, another job, works somewhere else too, works for another company,
    ikinci iş, başka işi var`,
  "somebody is leaving": `
    leaver, left, leaves, last day, resigned, quit, gave notice, handed in, notice period,
    walked out, stopped working, not coming back, stop paying somebody, fired, sacked,
    dismissed, let go, laid off, redundant, retired, employee died, get a p45, print a p45,
    wants a p45, p45 not ready, p45 for the new job,
    ayrıl, işi bıraktı, istifa, kovuldu, işten çıkarma, tazminat, emekli oldu, öldü, son iş
    günü, ihbar, p45 yazdır`,
  "payment after leaving": `
    already has a p45, after the p45, left but still owed,
    p45 verdikten sonra`,
  "remove an employee": `
    delete, duplicate, added twice, on the payroll twice,
    sil, çift kayıt, yanlış eklenen`,
  "phone app": `
    self service, message a client,
    mobil, cep telefonu, müşteriyle yazış`,
  "run payroll": `
    wages, salary, pay staff, pay people, payday, calculate pay, part of a month, half a
    month, half day, only worked some weeks, pro rata, unpaid leave, time off without pay, did
    not come to work, compassionate leave, funeral, his mother died, sabbatical, strike, jury,
    furlough, cash, bank transfer, bacs, pay early, gratuities, service charge, casual staff,
    zero hours, extra hours, overtime rate, double time, time and a half, saturday, sunday, weekend, pay my
    wife, pay my son,
    maaş, aylık ücret, maaş hesapla, bordro nasıl hazırlanır, yarım ay, ücretsiz izin, cenaze,
    grev, jüri, elden, nakit, banka havalesi, bahşiş, bir buçuk kat, cumartesi, pazar, hafta
    sonu`,
  "hours from a timesheet": `
    hours worked, hours spreadsheet, hours in excel, rota, clock card, shifts, living wage,
    16 year old, under 18, turned 18, turned 21,
    çalışma saatleri, mesai, asgari ücret`,
  "holiday pay": `
    annual leave, vacation, time off, day off, week off, days off, boxing day, christmas,
    easter, ill on holiday,
    tatil, izin günü, bayram, izinde hastalandı, izin sırasında hasta`,
  "extra payment": `
    bonus, commission, forgot hours, christmas present, one-off, twice in a month,
    prim, ikramiye, fazla mesai`,
  "missed periods": `
    forgot payday, forgot payroll, forgot to pay, forget to pay, was not paid, skipped, missed
    a month, missed a week,
    ödemeyi unuttum, maaşı ödenmedi`,
  "expenses or a deduction": `
    petrol, travel, works from home, uniform, advance, lent money, borrowed money, loan to an
    employee, till short, breakages, broke something, damage, take money off, take money out
    of wages, court, attachment of earnings, bailiff, council, child maintenance, fine,
    yol parası, benzin, avans, borç, kesinti, sendika, icra, haciz, mahkeme, belediye`,
  "workplace pension": `
    auto enrolment, opt out, postpone, nest, lgps, teachers, salary sacrifice, declaration of
    compliance, missed pension, backdate pension, relief at source, net pay arrangement,
    emeklilikten çıkma, otomatik katılım`,
  "company cars": `
    araba, yakıt`,
  "medical insurance": `
    perk, p11d, health cover, gym, vouchers, bicycle, cycle to work, car allowance,
    bisiklet, araba ödeneği`,
  payslips: `
    wage slip, pay advice, lost payslip, payslip password,
    pusulayı e-postala, maaş bordrosu, maaş kağıdı`,
  "sick pay": `
    ill, unwell, off with, flu, covid, cancer, injured, hurt, accident, fell, broken leg, bad
    back, hospital, operation, fit note, doctor,
    hastalandı, rapor, doktor, hastane, kaza, ameliyat, kırdı, grip`,
  "maternity pay": `
    pregnant, expecting, having a baby, gave birth, matb1,
    hamile, bebek bekliyor`,
  "paternity pay": `
    dad, father, his wife had a baby, his girlfriend is pregnant,
    eşi doğum yaptı`,
  "adoption pay": `
    sap`,
  "shared parental": `
    ortak ebeveyn`,
  bereavement: `
    child died, death of a child, miscarriage,
    çocuğu öldü`,
  neonatal: `
    premature baby, baby in intensive care,
    erken doğan`,
  "send an fps to hmrc": `
    rti, real time information, full payment submission, report to hmrc, tell hmrc,
    hmrc'ye bildir, hmrc bildirimi`,
  "rejected fps": `
    refused, failed, error from hmrc, hmrc said no, not accepted, came back,
    kabul etmedi, hmrc hatası`,
  "stuck submission": `
    no answer, no reply, no response, still waiting, pending, not received, nothing back from
    hmrc,
    takıldı, yanıt yok, yanıt vermiyor, cevap gelmedi, bekliyor`,
  "fps late": `
    overdue, missed deadline, fine from hmrc, forgot to send,
    gecikme, geç kaldım, ceza`,
  "correct a mistake": `
    wrong, payslip is wrong, not right, undo, redo, reopen, cancel a pay run, delete a pay
    run, paid too much, paid too little, not paid enough, paid twice, after i sent it, change
    what i sent,
    hata, yanlış, eksik ödeme, fazla ödeme, iki kez ödedim, bordroyu sil`,
  "send an eps": `
    employer payment summary, employment allowance, claim employment allowance, small
    employers relief, claim back from hmrc, nil return, nobody to pay, no employees this
    month, no wages this month, no pay this month, closed for the month,
    cis deductions,
    kimseye ödeme, çalışanı yok, bu ay maaş yok, cis kesintisi`,
  "pay hmrc": `
    pay the tax, send the tax, when is the tax due, owe, taxman, money to hmrc, inland
    revenue, paye bill, p32, hmrc bank account, hmrc bank details, sort code,
    vergi öde, vergiyi ne zaman ödüyorum, hmrc borcu, para yatır`,
  "final submission": `
    year end, end of year, 5 april, last fps, keep records, how long,
    yıl sonu, kayıtları saklama`,
  p60: `
    end of year certificate, yearly statement, proof of earnings,
    yıl sonu belgesi`,
  "new tax year": `
    6 april, start of the year,
    6 nisan, vergi yılı bitti`,
  arrears: `
    back pay, backdated, should have been paid last tax year, before april,
    geriye dönük`,
  "close a paye scheme": `
    stop trading, closing down, close the business, shut the shop, bankrupt, gone bust, sold
    the business, no staff any more, no employees any more, stop being an employer,
    şirketi kapat, dükkanı kapat, iflas`,
  "team member": `
    colleague, user, permissions, share clients, assign a client, who changed, who deleted,
    who did this, audit log, history,
    iş arkadaşı, kullanıcı, yetki, kim değiştirdi, kim yaptı`,
  password: `
    log in, login, sign in, locked out, can't get in,
    parola, giriş yapamıyorum`,
  "your own address": `
    email settings, smtp, email template,
    e-posta ayarları, e-posta şablonu`,
  modules: `
    menu, show`,
  "language or the theme": `
    dark mode, colours, turkish,
    türkçe, karanlık, renk`,
  "transfer a company": `
    change accountant, my accountant, another bureau, hand over a client, take over a client,
    devir, muhasebeci değişikliği`,
  calculators: `
    after tax, cost of an employee,
    brütten nete`,
  "contact support": `
    help, phone number, talk to somebody,
    yardım`,
  "write a note": `
    add a note, note about a client,
    not`,
  "reminder on a note": `
    remind me, alert`,
  "assign a task": `
    task, job for a colleague,
    görev ver`,
  "tasks on the board": `
    to do list,
    yapılacaklar`,
  "write a letter": `
    invoice, offer,
    fatura, teklif`,
  "share a document": `
    send a letter, email a letter,
    mektup gönder`,
  "upload and organise files": `
    scan, save a letter from hmrc, attachment,
    tarama`,
  "meeting in the calendar": `
    appointment,
    randevu`,
  "reminder before an event": `
    reminder, alert,
    hatırlatıcı`,
};

export const GUIDE_SYNONYMS: string[][] = Object.entries(PHRASES).map(([title, phrases]) => [
  title,
  ...phrases.split(",").map((phrase) => phrase.trim()),
]);
