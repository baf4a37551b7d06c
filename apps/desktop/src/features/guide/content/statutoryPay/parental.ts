/** Builds the topic of a parental payment. All six have the same steps. */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import {
  type Both,
  defineTopic,
  type StepDraft,
  type Topic,
  type TopicDraft,
} from "../../topic.ts";
import { PROFILE_STEP } from "../steps.ts";
import {
  menuStep,
  OFF_PAYROLL_CHECK,
  ONE_AT_A_TIME_CHECK,
  STAT_INFO,
  WHERE_STAT,
} from "./blocks.ts";

/**
 * Drops the plain string from Both. The builders read index 0 as English and index 1 as Turkish,
 * and on a string they would get single letters.
 */
type Pair = Exclude<Both, string>;

/** On the form's screenshot the first day is (1), the weeks are (2) and the HMRC date is (3). */
interface ParentalPayment extends Pick<
  TopicDraft,
  "id" | "title" | "summary" | "before" | "checks" | "faq"
> {
  /**
   * Goes into the path, the labels and the image names. The value "smp" also switches the earnings
   * label and the wording about a new job.
   */
  card: StatutoryLeaveType;
  /** The payment's short name, such as "SMP". */
  plan: string;
  /**
   * Only printed in the text. The callers read it from STAT_TYPES, so the guide follows the limit
   * in the rules.
   */
  maxWeeks: number;
  /** Replaces the usual sentence about the dates. */
  dates?: Pair;
  /** The label token of the date from which HMRC's rules count. */
  hmrcDate: string;
  /** The special cases of that date. */
  branches?: StepDraft["branches"];
  /**
   * Added after "sta-ssp" and "sub-eps", which each topic gets anyway, so don't repeat those two
   * here.
   */
  related?: string[];
}

/**
 * Used when a payment passes no dates of its own. Both texts must end as full sentences, because
 * stepsOf adds the sentence about the longest time after a space.
 */
const DATES: Pair = [
  "Leave [[statutoryMaternity.status]] on [[statutoryMaternity.statusOptions.active]]. Enter the [[statutoryMaternity.startDate]] (1), and either the [[statutoryMaternity.endDate]] or the [[statutoryMaternity.totalWeeks]] (2).",
  "[[statutoryMaternity.status]] alanını [[statutoryMaternity.statusOptions.active]] olarak bırakın. [[statutoryMaternity.startDate]] (1) ile birlikte [[statutoryMaternity.endDate]] ya da [[statutoryMaternity.totalWeeks]] (2) alanını doldurun.",
];

/**
 * Which pay counts depends on the HMRC date entered in the fourth step, so a wrong date there can
 * make the earnings look too low.
 */
const EARNINGS_CHECK: Both = [
  "Average weekly earnings are worked out from the pay in HMRC's relevant period. If they are below the lower earnings limit, nothing is paid.",
  "Ortalama haftalık kazanç, HMRC'nin esas aldığı dönemdeki ödemelerden hesaplanır. Alt kazanç sınırının (LEL) altındaysa ödeme yapılmaz.",
];

/**
 * Belongs to the parental payments alone. The sick pay topic says the opposite, that SSP can't be
 * reclaimed.
 */
const RECLAIM_CHECK: Both = [
  "The amount that the employer can reclaim from HMRC is worked out for the EPS.",
  "İşverenin HMRC'den geri alabileceği tutar EPS için hesaplanır.",
];

/**
 * Returns seven steps, from the profile to the rules in short. The order matters for the marks:
 * (1) and (2) stand in the step with the form's picture, and (3) in the next step, which has no
 * picture of its own and relies on the one before.
 */
function stepsOf({
  card,
  plan,
  maxWeeks,
  dates = DATES,
  hmrcDate,
  branches,
}: ParentalPayment): StepDraft[] {
  // The maternity form has its own label for the earnings; the other five payments share one. The
  // tip must name the field that the reader sees.
  const earnings = card === "smp" ? "[[statutoryForms.awe]]" : "[[statutoryHmrc.manualAwe]]";
  // Saving comes before the pay run because a run made earlier can't include the leave. The
  // closing step gives the EPS limit: a tax month ends on the 5th, so the 19th is 14 days later.
  return [
    PROFILE_STEP,
    menuStep(card),
    {
      image: `sta-${card}-1`,
      title: ["Enter the dates and the weeks", "Tarihleri ve hafta sayısını girin"],
      text: [
        `${dates[0]} ${plan} is paid for up to ${maxWeeks} weeks.`,
        `${dates[1]} ${plan} en çok ${maxWeeks} hafta ödenir.`,
      ],
    },
    {
      title: ["Enter the date that HMRC counts from", "HMRC'nin esas aldığı tarihi girin"],
      text: [
        `Enter the ${hmrcDate} (3). It decides which paydays make up the average weekly earnings.`,
        `${hmrcDate} (3) alanını doldurun. Ortalama haftalık kazanca hangi ödemelerin gireceğini bu tarih belirler.`,
      ],
      branches,
      tip: [
        `If the leave began under other software, keep its real first day, fill in ${earnings}, and enter the last day already paid in [[statutoryHmrc.paidBefore]].`,
        `İzin başka bir yazılımdayken başladıysa gerçek ilk günü yazın, ${earnings} alanını doldurun ve ödenmiş son günü [[statutoryHmrc.paidBefore]] alanına girin.`,
      ],
    },
    {
      title: ["Save", "Kaydedin"],
      text: [
        "Choose [[common.save]] before you make the first pay run of the leave.",
        "İznin ilk bordrosunu hazırlamadan önce [[common.save]] düğmesine tıklayın.",
      ],
    },
    {
      kind: "done",
      title: [
        `Each pay run adds the ${plan} that is due`,
        `Her bordro, hak edilen ${plan} tutarını ekler`,
      ],
      text: [
        `The FPS reports it. To reclaim ${plan}, send an EPS by the 19th after the end of the tax month.`,
        `Tutar FPS ile bildirilir. ${plan} tutarını geri almak için vergi ayı bittikten sonra ayın 19'una kadar EPS gönderin.`,
      ],
    },
    STAT_INFO(card),
  ];
}

/** After the leaving, the pay run names the employee until the last week is paid. */
function leavesDuringIt({ card, plan }: ParentalPayment): TopicDraft["faq"][number] {
  // Parts of a sentence, without a capital or full stop. The English one follows "unless", and the
  // Turkish one stands before "sona erer". Maternity pay looks at the qualifying week and at work
  // after the birth; the others look at the time when the employee qualified.
  const [ends, endsTr]: Pair =
    card === "smp"
      ? [
          "after the birth, she works for somebody who didn't employ her in the qualifying week",
          "doğumdan sonra, hak kazanma haftasında işvereni olmayan biri için çalışırsa",
        ]
      : [
          "they work for somebody who didn't employ them when they qualified for it",
          "hak kazandığı sırada işvereni olmayan biri için çalışırsa",
        ];
  return {
    q: ["The employee leaves the job during the leave.", "Çalışan izindeyken işten ayrılıyor."],
    a: [
      `${plan} goes on unless ${ends}. After the final payment, each pay run names the employee: tick the name to pay it. If it has ended, enter its last day in this form: nothing is due for the week in which the new job began.`,
      `${plan} ödenmeye devam eder; yalnızca ${endsTr} sona erer. Son ödemeden sonra her bordro çalışanı adıyla gösterir: ödemek için adı işaretleyin. Ödenek sona erdiyse son gününü bu forma girin: yeni işin başladığı hafta için ödenek ödenmez.`,
    ],
  };
}

export function parental(payment: ParentalPayment): Topic {
  // Without the empty default, spreading a missing list into the array below would throw.
  // Bereavement pay passes none.
  const { id, card, title, summary, before, checks, faq, related = [] } = payment;
  // The payment's own checks come before the four shared ones, while the question about leaving
  // the job comes before its own questions. Paternity pay passes no checks and so shows just the
  // four.
  return defineTopic({
    id,
    cat: "pay",
    tags: ["statutory", "payroll", "employees"],
    goTo: "employee",
    related: ["sta-ssp", "sub-eps", ...related],
    title,
    summary,
    where: WHERE_STAT(card),
    before,
    steps: stepsOf(payment),
    checks: [...checks, EARNINGS_CHECK, OFF_PAYROLL_CHECK, ONE_AT_A_TIME_CHECK, RECLAIM_CHECK],
    faq: [leavesDuringIt(payment), ...faq],
  });
}
