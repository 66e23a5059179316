type NeedOrWant = 'need' | 'want' | 'depends';

interface NeedWantScenario {
  id: string;
  /** The answers that count as correct. */
  accepted: readonly NeedOrWant[];
  vi: string;
  en: string;
  whyVi: string;
  whyEn: string;
}

/** Situations in which the user decides whether an expense is a need, a want, or depends. */
export const needWantScenarios: readonly NeedWantScenario[] = [
  {
    id: 'medicine',
    accepted: ['need'],
    vi: 'Bạn bị viêm họng và bác sĩ đã kê đơn thuốc.',
    en: 'You have a throat infection, and the doctor has prescribed medicine.',
    whyVi: 'Thuốc theo đơn giúp bạn khỏi bệnh: đó là nhu cầu, và thường không đợi được đến ngày lương.',
    whyEn: 'Prescribed medicine makes you well again: that is a need, and it seldom waits for payday.',
  },
  {
    id: 'commute',
    accepted: ['need', 'depends'],
    vi: 'Mỗi ngày bạn tốn một khoản tiền xe để đi làm.',
    en: 'Every day you pay to get to work.',
    whyVi: 'Đến được chỗ làm là nhu cầu. Đi bằng gì thì còn tùy: xe buýt cũng tới nơi như xe công nghệ.',
    whyEn: 'Getting to work is a need. How you get there depends: a bus arrives just as a hired car does.',
  },
  {
    id: 'upgrade',
    accepted: ['want'],
    vi: 'Điện thoại của bạn vẫn chạy tốt, nhưng bạn thích chiếc mới chỉ vì màu của nó.',
    en: 'Your phone still works well, but you would like a new one just for its colour.',
    whyVi: 'Chỉ vì màu thì đó là mong muốn. Mong muốn không có gì xấu, miễn là nó có chỗ trong kế hoạch.',
    whyEn:
      'For the colour alone it is a want. There is nothing wrong with wants that have a place in the plan.',
  },
];

export function classifyNeedWant(id: string, choice: string) {
  const scenario = needWantScenarios.find((candidate) => candidate.id === id);
  if (!scenario || !['need', 'want', 'depends'].includes(choice)) throw new Error('Unknown practice choice');
  const { accepted, whyVi, whyEn } = scenario;
  return { accepted: accepted.some((acceptedChoice) => acceptedChoice === choice), whyVi, whyEn };
}
