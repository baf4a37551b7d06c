/*
 * Guide content for documents and files: writing a document, sending or sharing it, and uploading
 * files. The three topics share the category documents but lead to different places through goTo:
 * the editor, the document list and the files page. Their texts are English and Turkish pairs in
 * which [[...]] holds a label key, and a key has to be the same on both sides of a pair. The links
 * in related are not all mutual: doc-write names both others and doc-files names doc-share, while
 * doc-share names only doc-write of these two. A changed id therefore has to be looked for in each
 * list.
 */
import { defineTopic } from "../../topic.ts";
import { SWITCH_ON_MODULE } from "../steps.ts";

/**
 * The warnings here hang together. Choosing another company fills the variables in again, but
 * saving then replaces the stored text and closes its links: open a letter for client A, choose
 * client B and save, and the version for A is gone. That is why the answer names the PDF download,
 * which has to come before the save. In the answer about a colleague's change, changedText.copy
 * keeps both texts and changedText.replace keeps only the reader's, so swapping these two keys in
 * either language would lead someone to overwrite work. The 10 MB limit is typed into both
 * languages.
 */
export const writeDocument = defineTopic({
  id: "doc-write",
  cat: "documents",
  tags: ["documents", "company"],
  goTo: "documentEditor",
  related: ["doc-share", "doc-files"],
  title: ["Write a letter or a contract", "Mektup ya da sözleşme yazma"],
  summary: [
    "Write a document with a company's details filled in, and save it or make a PDF.",
    "Şirket bilgileri kendiliğinden dolan bir belge yazın; kaydedin ya da PDF'e çevirin.",
  ],
  where: ["[[documentsModule.page.title]]", "[[documentsModule.page.newDocument]]"],
  before: [
    [
      "Names and addresses come from the company's record, so check that first.",
      "Ad ve adresler şirketin kaydından gelir; önce o kaydı kontrol edin.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "doc-write-1",
      title: ["Write the text", "Metni yazın"],
      text: [
        "Choose [[documentsModule.page.newDocument]], and type or paste. [[documentEditor.toolbar.company]] (1) picks the client, and [[documentEditor.toolbar.variables]] (2) inserts one of its details or your own firm's. Then choose [[common.save]] (3).",
        "[[documentsModule.page.newDocument]] seçin; metni yazın ya da yapıştırın. [[documentEditor.toolbar.company]] (1) müşteriyi seçer, [[documentEditor.toolbar.variables]] (2) onun ya da kendi firmanızın bir bilgisini ekler. Sonra [[common.save]] (3) düğmesine tıklayın.",
      ],
      tip: [
        "To fill in a company's details without adding its address card, set [[documentEditor.company.templateButton]] to [[documentEditor.templates.variablesName]].",
        "Şirket bilgilerini adres kartı eklemeden doldurmak için [[documentEditor.company.templateButton]] olarak [[documentEditor.templates.variablesName]] seçin.",
      ],
    },
    {
      image: "doc-write-2",
      title: ["Name it", "Belgeye ad verin"],
      text: [
        "Enter a [[documentEditor.save.name]] (1). Choose the [[documentEditor.save.company]] (2) and the employee if it is about one, and save.",
        "[[documentEditor.save.name]] (1) yazın. Belge bir şirket ya da çalışanla ilgiliyse [[documentEditor.save.company]] (2) ve çalışanı seçip kaydedin.",
      ],
    },
    {
      kind: "done",
      title: ["The document is in your list", "Belge listenizde"],
      text: [
        "[[documentsModule.page.pdf]] in its menu makes a copy to print.",
        "Yazdırmak için menüsünden [[documentsModule.page.pdf]] seçin.",
      ],
    },
  ],
  checks: [
    [
      "Ctrl+Z takes back the last word or change, and Ctrl+Y brings it back. Tab goes to a table's next cell.",
      "Ctrl+Z son sözcüğü ya da değişikliği geri alır, Ctrl+Y yineler. Tab, tablonun sonraki hücresine geçer.",
    ],
    [
      "You are asked before you leave with unsaved changes.",
      "Kaydedilmemiş değişikliklerle çıkmadan önce size sorulur.",
    ],
    [
      "The editor shows roughly where each page of the PDF starts.",
      "Düzenleyici, PDF'te her sayfanın yaklaşık nerede başlayacağını gösterir.",
    ],
  ],
  faq: [
    {
      q: [
        "Can I use the same letter for another client?",
        "Aynı mektubu başka bir müşteri için kullanabilir miyim?",
      ],
      a: [
        "Yes. Open it and choose the other company: the variables are filled in again. Saving replaces the earlier version and closes its links, so choose [[documentEditor.pdf.download]] if you want to keep that.",
        "Evet. Belgeyi açıp diğer şirketi seçin: değişkenler yeniden dolar. Kaydetmek önceki halin üzerine yazar ve bağlantılarını kapatır; onu korumak istiyorsanız kaydetmeden [[documentEditor.pdf.download]] seçin.",
      ],
    },
    {
      q: ["It says that the document is too large.", "Belgenin çok büyük olduğu yazıyor."],
      a: [
        "A document holds 10 MB, images included. Remove an image or use a smaller one.",
        "Bir belge, görsellerle birlikte en çok 10 MB olabilir. Bir görseli kaldırın ya da küçüğünü kullanın.",
      ],
    },
    {
      q: [
        "It says that somebody has changed the document meanwhile.",
        "Bu sırada başka birinin belgeyi değiştirdiği yazıyor.",
      ],
      a: [
        "A colleague has saved another text since you opened it. Choose [[changedText.copy]] to keep both, or [[changedText.replace]] if only yours should stay.",
        "Siz açtıktan sonra bir iş arkadaşınız başka bir metin kaydetti. İkisini de korumak için [[changedText.copy]], yalnızca sizinki kalsın istiyorsanız [[changedText.replace]] seçin.",
      ],
    },
    {
      q: [
        "Why can't I save a colleague's document?",
        "İş arkadaşımın belgesini neden kaydedemiyorum?",
      ],
      a: [
        "A document that was shared with you stays theirs. Choose [[documentEditor.copy.save]] to keep your changes.",
        "Sizinle paylaşılan belge sahibinde kalır. Değişikliklerinizi saklamak için [[documentEditor.copy.save]] seçin.",
      ],
    },
  ],
});

/**
 * The reader has to start from a saved document, as before says, because the steps begin in the
 * menu of one in the list. That is also why where ends in a bare "⋯": the sign reads the same in
 * both languages and needs no label key. Only the first two choices in step one have numbers; the
 * WhatsApp and link choices are named without any. Keep the difference between link and attachment
 * when editing: links can be closed later, an attachment can't be taken back. The check about
 * numbers left out of the email belongs to step two, where the reader chooses what opens the
 * document.
 */
export const shareDocument = defineTopic({
  id: "doc-share",
  cat: "documents",
  tags: ["documents"],
  goTo: "documents",
  related: ["doc-write", "set-mail", "emp-phone"],
  title: ["Send or share a document", "Belge gönderme ve paylaşma"],
  summary: [
    "Send a letter as a protected link or PDF, or share it with your team.",
    "Bir mektubu korumalı bağlantı ya da PDF olarak gönderin veya ekibinizle paylaşın.",
  ],
  where: ["[[documentsModule.page.title]]", "⋯"],
  before: [
    [
      "A saved document, and the recipient's email address or mobile number.",
      "Kaydedilmiş bir belge ve alıcının e-posta adresi ya da cep telefonu numarası.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "doc-share-1",
      title: ["Open the document's menu", "Belgenin menüsünü açın"],
      text: [
        "[[documentsModule.page.share]] (1) is for colleagues. For anybody else choose [[documentsModule.sendEmail.title]] (2), [[documentsModule.sendWhatsapp.title]] or [[sharing.copyLink]].",
        "[[documentsModule.page.share]] (1) iş arkadaşlarınız içindir. Başkaları için [[documentsModule.sendEmail.title]] (2), [[documentsModule.sendWhatsapp.title]] ya da [[sharing.copyLink]] seçin.",
      ],
    },
    {
      image: "doc-share-2",
      title: ["Choose how it is protected", "Nasıl korunacağını seçin"],
      text: [
        "Enter the address (1). Choose [[documentsModule.sendEmail.link]] or [[documentsModule.sendEmail.attachment]] (2) and what opens it, then [[common.send]].",
        "Adresi (1) girin. [[documentsModule.sendEmail.link]] ya da [[documentsModule.sendEmail.attachment]] (2) seçeneğini ve belgenin neyle açılacağını belirleyip [[common.send]] düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: ["The document is on its way", "Belge gönderildi"],
      text: [
        "If you chose an access code, give it to the recipient separately. It can't be shown again.",
        "Erişim kodu seçtiyseniz kodu alıcıya ayrıca iletin. Kod yeniden gösterilemez.",
      ],
    },
  ],
  checks: [
    [
      "The company number and the NI number are left out of the email, because they can open the document.",
      "Şirket numarası ve NI numarası belgeyi açabildikleri için e-postaya yazılmaz.",
    ],
  ],
  faq: [
    {
      q: ["I sent it to the wrong person.", "Belgeyi yanlış kişiye gönderdim."],
      a: [
        "Choose [[linkProtection.revokeConfirm]] in its menu: every link to it stops working at once. An attachment can't be taken back.",
        "Menüsünden [[linkProtection.revokeConfirm]] seçin: belgenin bütün bağlantıları hemen kapanır. Gönderilen ek geri alınamaz.",
      ],
    },
    {
      q: [
        "Why don't I have [[documentsModule.page.share]]?",
        "Neden bende [[documentsModule.page.share]] yok?",
      ],
      a: [
        "Only the account owner has it. Use [[documentsModule.page.file]]: everybody in your office sees what is in a library folder.",
        "Bu seçenek yalnızca hesap sahibinde vardır. [[documentsModule.page.file]] seçin: kütüphane klasöründekileri bürodaki herkes görür.",
      ],
    },
    {
      q: [
        "Why can't I show it in an employee's phone app?",
        "Belgeyi çalışanın telefon uygulamasında neden gösteremiyorum?",
      ],
      a: [
        "It belongs to no employee yet. Open it, choose the employee when you save, then tick [[phoneMarks.employee]] in its menu.",
        "Belge henüz bir çalışana ait değil. Belgeyi açın, kaydederken çalışanı seçin, sonra menüsünden [[phoneMarks.employee]] seçeneğini işaretleyin.",
      ],
    },
  ],
});

/**
 * The shared first step is the same constant as in the other topics, so the entry in before is
 * what tells the reader that files have a switch of their own. The picture is called
 * files-upload-1 although the id is doc-files, so picture names can't be worked out from ids. Its
 * numbering runs on from text into tip: 1 is the tab, 2 the upload and 3 the new folder. The owner
 * rule differs by tab: a company document needs a company, a payslip a company and an employee.
 * The answer on sharing starts from the company's card, not from the page in goTo.
 */
export const storeFiles = defineTopic({
  id: "doc-files",
  cat: "documents",
  tags: ["documents", "company"],
  goTo: "files",
  related: ["doc-share", "emp-phone"],
  title: ["Upload and organise files", "Dosya yükleme ve düzenleme"],
  summary: [
    "Keep scans, HMRC letters and other files for your office, a company or an employee.",
    "Taramaları, HMRC yazılarını ve diğer dosyaları büronuz, bir şirket ya da bir çalışan için saklayın.",
  ],
  where: ["[[filesModule.pageTitle]]", "[[filesModule.upload.title]]"],
  before: [
    [
      "[[filesModule.pageTitle]] is a module of its own, with its own switch.",
      "[[filesModule.pageTitle]] ayrı bir modüldür; kendi anahtarı vardır.",
    ],
  ],
  steps: [
    SWITCH_ON_MODULE,
    {
      image: "files-upload-1",
      title: ["Choose the place, and upload", "Yerini seçip yükleyin"],
      text: [
        "Choose a tab (1), then [[filesModule.upload.title]] (2). For [[filesModule.pools.documents]] or [[filesModule.pools.payslips]], say whose files they are. Then drop them in.",
        "Bir sekme (1) seçip [[filesModule.upload.title]] (2) düğmesine tıklayın. [[filesModule.pools.documents]] ya da [[filesModule.pools.payslips]] sekmesinde dosyaların kime ait olduğunu belirtin. Sonra dosyaları bırakın.",
      ],
      tip: [
        "Make a folder with [[filesModule.folders.new]] (3), and drag files onto it.",
        "[[filesModule.folders.new]] (3) ile klasör açıp dosyaları üzerine sürükleyebilirsiniz.",
      ],
    },
    {
      kind: "done",
      title: ["The files are stored", "Dosyalar saklandı"],
      text: [
        "A file's menu downloads, renames, moves or deletes it.",
        "Dosyayı menüsünden indirebilir, yeniden adlandırabilir, taşıyabilir ya da silebilirsiniz.",
      ],
    },
  ],
  checks: [
    [
      "A company document needs its company. A payslip needs its employee too.",
      "Şirket belgesi için şirket, maaş pusulası için ayrıca çalışan seçilmelidir.",
    ],
    [
      "[[filesModule.pools.documents]] also has what the clients' people have uploaded in the phone app.",
      "[[filesModule.pools.documents]] sekmesinde, müşterilerin ve çalışanlarının telefon uygulamasından yükledikleri de vardır.",
    ],
    [
      "Keep your originals until the upload has finished: files that weren't uploaded stay in the list at the bottom right until you remove them.",
      "Yükleme bitene kadar asıl dosyalarınızı silmeyin: yüklenemeyen dosyalar, siz kaldırana kadar sağ alttaki listede kalır.",
    ],
    [
      "[[filesModule.quota.title]] shows how much of your space is used.",
      "[[filesModule.quota.title]], alanınızın ne kadarının dolduğunu gösterir.",
    ],
  ],
  faq: [
    {
      q: ["Can the client see what I upload?", "Yüklediklerimi müşteri görebilir mi?"],
      a: [
        "In the phone app, once you tick [[phoneMarks.employer]] or [[phoneMarks.employee]] in the file's menu.",
        "Dosyanın menüsünden [[phoneMarks.employer]] ya da [[phoneMarks.employee]] seçeneğini işaretlerseniz telefon uygulamasında görür.",
      ],
    },
    {
      q: ["Which files do my colleagues see?", "Ekip arkadaşlarım hangi dosyaları görür?"],
      a: [
        "The account owner sees all. Team members see their own files, those shared with them, and what their companies send from the phone app. To share a company's file, choose [[companyCard.buttons.files]] on the company's card, then [[companyFilesModal.menu.share]] in the file's menu.",
        "Hesap sahibi hepsini görür. Ekip üyeleri kendi dosyalarını, kendileriyle paylaşılanları ve şirketlerinin telefon uygulamasından gönderdiklerini görür. Bir şirketin dosyasını paylaşmak için şirketin kartında [[companyCard.buttons.files]], ardından dosyanın menüsünde [[companyFilesModal.menu.share]] seçeneğine tıklayın.",
      ],
    },
    {
      q: [
        "It says that the file belongs to no employee.",
        "Dosyanın hiçbir çalışana ait olmadığı yazıyor.",
      ],
      a: [
        "Upload it again under [[filesModule.pools.documents]], and choose the employee.",
        "Dosyayı [[filesModule.pools.documents]] altında, çalışanı seçerek yeniden yükleyin.",
      ],
    },
    {
      q: ["Does deleting a folder delete its files?", "Klasörü silince dosyaları da silinir mi?"],
      a: [
        "No. You will find them under [[filesModule.folders.all]].",
        "Hayır. Dosyaları [[filesModule.folders.all]] altında bulursunuz.",
      ],
    },
  ],
});
