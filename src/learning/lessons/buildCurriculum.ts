import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import type { Curriculum, CurriculumLesson, StudySupport } from '../curriculumDocument';
import type { LessonSource, LessonText, QuizText } from './lessonContent';
import { stages } from './path';
import { sourceAddress, sourceRegistry } from './sources';

const FIRST_WRITTEN = '2026-10-23';
const EXTENDED = '2026-11-05';
const SELF_REVIEWED = 'self-reviewed-pending-owner-approval';
const SELF_REVIEW = 'author-self-review-checklist-v2-not-independent';

const locales = { vi: 'vi-VN', en: 'en-US' } as const;

const headings = {
  vi: ['Điều nên nhớ', 'Hiểu lầm thường gặp', 'Tự thử sức', 'Từng bước', 'Đáp án'],
  en: ['Worth remembering', 'A common myth', 'Try it yourself', 'Step by step', 'Answer'],
};

/** What editors have to say about the whole. They read English in both documents. */
const notes = {
  vi: {
    reviewedAtSemantics:
      "A lesson's reviewedAt is the day of its author's own review, not of an independent approval.",
    sourceUse:
      'The lessons use facts from the listed sources in their own words. Rules of thumb from other countries are named as such.',
    required: [
      'The owner approves the self-review checklist.',
      'An independent reader reviews the financial content.',
      'A Vietnamese editor reviews language and accessibility.',
      'The lessons on borrowing, tax, insurance and digital safety pass a legal and safety review for Việt Nam.',
      'The dated figures on wages, tax and social insurance are checked again before each release.',
      'Pilot readers show that they understand the lessons, on real devices: font size, screen reader, offline use.',
      'The English translation is approved before the curriculum is called bilingual.',
    ],
  },
  en: {
    reviewedAtSemantics:
      "A lesson's reviewedAt is the day of its author's own review of text and translation, not of an independent approval.",
    sourceUse:
      'The lessons use facts from the listed sources in their own words. Rules of thumb from other countries are named as such. The English text is an editorial translation of the Vietnamese curriculum, made for the app; it is not an official one.',
    required: [
      'The owner approves the self-review checklist.',
      'An independent reader reviews the financial content.',
      'The lessons on borrowing, tax, insurance and digital safety pass a legal and safety review for Việt Nam.',
      'The dated figures on wages, tax and social insurance are checked again before each release.',
      'An independent reader compares translation and terms with the Vietnamese source.',
      'Pilot readers show that they understand the lessons, and accessibility is reviewed.',
      'The lessons are checked on real devices.',
    ],
  },
};

export const lessonIdOf = ({ number }: LessonSource) => `tandry.vi.financial.v1.${number}`;

/** The editors' document of one language. */
export function writeCurriculum(language: Language): Curriculum {
  const { reviewedAtSemantics, sourceUse, required } = notes[language];
  return {
    schemaVersion: 1,
    curriculumId: `tandry.financial.${language}.v1`,
    locale: locales[language],
    authoredAt: FIRST_WRITTEN,
    status: SELF_REVIEWED,
    reviewedAtSemantics,
    audience:
      'Adults in Việt Nam who earn their first wages. All people and amounts in the examples are invented.',
    sourceUse,
    publicationGate: { publishable: false, required },
    stages: stages.map((stage) => ({
      stageId: stage.stageId,
      order: stage.order,
      ...stage[language],
      lessonIds: stage.lessons.map(lessonIdOf),
    })),
    sourceRegistry,
    lessons: stages.flatMap((stage) =>
      stage.lessons.map((lesson) => writeLesson(lesson, stage.stageId, language)),
    ),
    editorialRevision: 3,
    supplementAuthoredAt: '2026-10-27',
    supplementReviewType: 'author-source-and-arithmetic-check-not-independent-review',
    extensionAuthoredAt: EXTENDED,
    extensionReviewType: SELF_REVIEW,
    extensionChecklist: 'src/learning/lessons/checklist.md',
    ...(language === 'en' && {
      translationLocale: locales.en,
      translationVersion: 1,
      translationStatus: SELF_REVIEWED,
      translationSource: 'src/learning/lessons/path.ts',
      translationSourceLocale: locales.vi,
      translationAuthoredAt: FIRST_WRITTEN,
      translationExtendedAt: EXTENDED,
      translationIndependentReviewedAt: null,
    }),
  };
}

function writeLesson(lesson: LessonSource, stageId: string, language: Language): CurriculumLesson {
  const text = lesson[language];
  const studySupport = writeStudySupport(lesson, text, language);
  return {
    lessonId: lessonIdOf(lesson),
    chapterId: `chapter-${lesson.chapter}`,
    version: 1,
    locale: locales[language],
    title: text.title,
    competencyId: lesson.competency,
    objective: text.objective,
    body: paragraphsOf(text)
      .map((cards) => cards.join(' '))
      .join('\n\n'),
    workedExample: {
      currency: 'VND',
      description: [text.calculation, ...describe(studySupport, headings[language])].join('\n\n'),
      arithmeticChecks: lesson.sums.map((sum) => {
        const [expression = '', expected] = sum.split(' = ');
        return { expression, expected: Number(expected) };
      }),
    },
    questions: text.quiz.map((question, index) => writeQuestion(question, lesson.rightPlaces[index]!)),
    optionalAction: {
      text: text.action,
      requiresSpending: false,
      maySkip: true,
      evidence: 'self-reported-or-local-review',
    },
    sources: lesson.sources.map(sourceAddress),
    reviewedAt: EXTENDED,
    reviewType: SELF_REVIEW,
    independentReviewedAt: null,
    status: SELF_REVIEWED,
    ...(lesson.citedFigures && { citedFigures: lesson.citedFigures }),
    studySupport,
    stageId,
    ...(language === 'en' && {
      translationLocale: locales.en,
      translationVersion: 1,
      translationStatus: SELF_REVIEWED,
      translationSourceLocale: locales.vi,
      translationIndependentReviewedAt: null,
    }),
  };
}

/** The paragraphs of a lesson's body, each a list of its cards. */
export function paragraphsOf({ body }: LessonText): string[][] {
  return body
    .trim()
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.split('\n').map((card) => card.trim()));
}

function writeQuestion({ question, right, wrong }: QuizText, place: number) {
  const choices = [...wrong];
  choices.splice(place, 0, right);
  return {
    prompt: question,
    choices: choices.map(([text, explanation]) => ({ text, explanation })),
    correctIndex: place,
  };
}

function writeStudySupport(
  { estimate }: LessonSource,
  { remember, myth, practice }: LessonText,
  language: Language,
): StudySupport {
  const amount = estimate ? `${formatMoney(estimate.answer, language, 'VND')}. ` : '';
  return {
    synthetic: true,
    keyTakeaways: remember,
    misconception: `“${myth.statement}” ${myth.explanation}`,
    practicePrompt: practice.question,
    solutionSteps: practice.steps,
    answer: amount + practice.explanation,
  };
}

function describe(support: StudySupport, titles: string[]): string[] {
  const sections = [
    support.keyTakeaways.map((point) => `• ${point}`).join('\n'),
    support.misconception,
    support.practicePrompt,
    support.solutionSteps.map((step, index) => `${index + 1}. ${step}`).join('\n'),
    support.answer,
  ];
  return sections.map((section, index) => `${titles[index]}\n${section}`);
}
