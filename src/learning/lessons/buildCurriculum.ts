/*
 * Turns the authored lesson contents into the curriculum document of one language. buildCurriculum
 * walks the stages twice, once to list the lesson ids of each stage and once to build the lessons,
 * so both follow the order given in the path. For each lesson, buildLesson picks the text of the
 * language, lets buildStudySupport shape the practice material and reuses that result in the long
 * description. The functions keep no state and leave the lesson contents unchanged, so either
 * language can be built at any time and in any order. Dates, review labels and editor notes come
 * from the constants at the top.
 */
import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import type { Curriculum, CurriculumLesson, StudySupport } from '../curriculumDocument';
import type { LessonContent, LessonText, QuizText } from './lessonContent';
import { stages } from './path';
import { sourceRegistry, sourceUrl } from './sources';

/**
 * Goes into authoredAt and, for English, into translationAuthoredAt, so the text and its
 * translation share one day.
 */
const AUTHORED_DAY = '2026-10-23';
/**
 * Besides the two extension dates of the curriculum, this is the reviewedAt of each built lesson.
 * Moving it therefore claims a new review for all of them, not just for the added ones.
 */
const EXTENDED_DAY = '2026-11-05';
/**
 * One status for the curriculum, its lessons and the English translation. A single lesson can't
 * move ahead on its own as long as they share this constant.
 */
const SELF_REVIEWED_STATUS = 'self-reviewed-pending-owner-approval';
/**
 * Labels the extension as well as each lesson. It is a plain label here: no code in this module
 * checks that a review took place.
 */
const SELF_REVIEW_TYPE = 'author-self-review-checklist-v2-not-independent';

/**
 * The English build still writes locales.vi as its translationSourceLocale, so both entries are
 * needed whichever language is built.
 */
const locales = { vi: 'vi-VN', en: 'en-US' } as const;

/**
 * The order is a contract with describeStudySupport, which pairs titles and sections by position:
 * takeaways, myth, practice question, steps, answer. Moving a title here without moving its
 * section puts the wrong heading above a text.
 */
const headings = {
  vi: ['Điều nên nhớ', 'Hiểu lầm thường gặp', 'Tự thử sức', 'Từng bước', 'Đáp án'],
  en: ['Worth remembering', 'A common myth', 'Try it yourself', 'Step by step', 'Answer'],
};

/** Notes for editors about the whole curriculum. They are in English for both languages. */
const editorNotes = {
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

/**
 * The id says "vi" in the English curriculum too, so a lesson keeps one id in both languages;
 * number '28' gives tandry.vi.financial.v1.28. Stages and lessons both take their ids from here,
 * which keeps the references between them in step. Two lessons with the same number would get the
 * same id, and changing a number changes the identity of the lesson.
 */
export const lessonIdOf = ({ number }: LessonContent) => `tandry.vi.financial.v1.${number}`;

/** Builds the curriculum of one language from the lesson contents. */
export function buildCurriculum(language: Language): Curriculum {
  // These notes are the part of the header that differs by language; the audience text stays the
  // same for both. The gate below is fixed to publishable: false, so approving the listed points
  // does not open it by itself. Where the result spreads a condition on 'en', a Vietnamese build
  // spreads false, which adds no keys: the translation fields are then absent, not null. The
  // spread of stage[language] comes after stageId and order, so a key of the same name in the
  // stage text would replace them.
  const { reviewedAtSemantics, sourceUse, required } = editorNotes[language];
  return {
    schemaVersion: 1,
    curriculumId: `tandry.financial.${language}.v1`,
    locale: locales[language],
    authoredAt: AUTHORED_DAY,
    status: SELF_REVIEWED_STATUS,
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
      stage.lessons.map((lesson) => buildLesson(lesson, stage.stageId, language)),
    ),
    editorialRevision: 3,
    supplementAuthoredAt: '2026-10-27',
    supplementReviewType: 'author-source-and-arithmetic-check-not-independent-review',
    extensionAuthoredAt: EXTENDED_DAY,
    extensionReviewType: SELF_REVIEW_TYPE,
    extensionChecklist: 'src/learning/lessons/checklist.md',
    ...(language === 'en' && {
      translationLocale: locales.en,
      translationVersion: 1,
      translationStatus: SELF_REVIEWED_STATUS,
      translationSource: 'src/learning/lessons/path.ts',
      translationSourceLocale: locales.vi,
      translationAuthoredAt: AUTHORED_DAY,
      translationExtendedAt: EXTENDED_DAY,
      translationIndependentReviewedAt: null,
    }),
  };
}

/**
 * Combines the settings shared by both languages with the text of one. The body joins the cards of
 * a paragraph with spaces and the paragraphs with an empty line, so the borders between cards are
 * lost there; code that needs them has to call paragraphsOf. For lesson 28, six cards become four
 * paragraphs. Quiz texts and correctIndexes are paired by position, and the non-null assertion
 * only quiets the type checker: a quiz with more questions than indexes would pass undefined on.
 * The citedFigures key appears only when the lesson has such figures.
 */
function buildLesson(lesson: LessonContent, stageId: string, language: Language): CurriculumLesson {
  // All wording below comes from this one object. The equations, sources and correct positions are
  // read from the lesson itself and so are the same in both languages.
  const text = lesson[language];
  // Built once and used twice: as the studySupport field and, in readable form, in the worked
  // example's description after the calculation line. Both therefore show the same takeaways,
  // steps and answer.
  const studySupport = buildStudySupport(lesson, text, language);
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
      description: [text.calculation, ...describeStudySupport(studySupport, headings[language])].join('\n\n'),
      arithmeticChecks: lesson.equations.map((equation) => {
        // The separator includes its spaces, so '24000000 * 30 / 100 = 7200000' gives the
        // expression '24000000 * 30 / 100' and the text '7200000'. Written without those spaces,
        // the whole equation would stay in the expression. The expression is passed on as text and
        // is not evaluated here.
        const [expression = '', expected] = equation.split(' = ');
        // Number accepts a leading hyphen, so '-100000' works, but digits grouped with points or
        // commas, as in '7.200.000', become NaN. A missing right side is undefined and becomes NaN
        // as well, without an error.
        return { expression, expected: Number(expected) };
      }),
    },
    questions: text.quiz.map((question, index) => buildQuestion(question, lesson.correctIndexes[index]!)),
    optionalAction: {
      text: text.action,
      requiresSpending: false,
      maySkip: true,
      evidence: 'self-reported-or-local-review',
    },
    sources: lesson.sources.map(sourceUrl),
    reviewedAt: EXTENDED_DAY,
    reviewType: SELF_REVIEW_TYPE,
    independentReviewedAt: null,
    status: SELF_REVIEWED_STATUS,
    ...(lesson.citedFigures && { citedFigures: lesson.citedFigures }),
    studySupport,
    stageId,
    ...(language === 'en' && {
      translationLocale: locales.en,
      translationVersion: 1,
      translationStatus: SELF_REVIEWED_STATUS,
      translationSourceLocale: locales.vi,
      translationIndependentReviewedAt: null,
    }),
  };
}

/** Returns the paragraphs of a lesson. Each paragraph is a list of card texts. */
export function paragraphsOf({ body }: LessonText): string[][] {
  // Trimming the whole body first removes the line break after the opening backtick, which would
  // otherwise become an empty first card. Paragraphs are cut at lines that are empty or hold only
  // spaces, and several such lines in a row count as one cut. A single line break starts a new
  // card, so wrapping a long sentence in the source would split it in two. The indentation of the
  // template goes when each card is trimmed. An empty body gives one paragraph with one empty
  // card.
  return body
    .trim()
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.split('\n').map((card) => card.trim()));
}

/**
 * Authors keep the right choice apart from the wrong ones; this puts it in its place and returns
 * the same index as the key to the answer. The index must lie between 0 and the number of wrong
 * choices.
 */
function buildQuestion({ question, right, wrong }: QuizText, correctIndex: number) {
  // The copy matters because splice changes its array. Inserting into wrong itself would alter the
  // lesson content, and a second build would then show the right choice twice.
  const choices = [...wrong];
  // Inserts without removing: with two wrong choices, index 1 gives wrong, right, wrong, and index
  // 2 puts the right one last. A larger index also puts it last, but the returned correctIndex
  // would then point past the choices.
  choices.splice(correctIndex, 0, right);
  return {
    prompt: question,
    choices: choices.map(([text, explanation]) => ({ text, explanation })),
    correctIndex,
  };
}

/**
 * Gathers the practice material of one language. The takeaways and steps are handed on as the
 * lesson's own arrays, not as copies, so changing them in the result would change the lesson
 * content too.
 */
function buildStudySupport(
  { estimate }: LessonContent,
  { takeaways, myth, practice }: LessonText,
  language: Language,
): StudySupport {
  // The test is on the estimate object, not on its amount, so an answer of 0 would still be shown.
  // A lesson without an estimate gets the explanation alone. The estimate's step plays no part
  // here.
  const amount = estimate ? `${formatMoney(estimate.answer, language, 'VND')}. ` : '';
  // The answer starts with the amount because an explanation may leave it out. In lesson 29 the
  // explanation speaks of the 1,500,000 that was lost, and the estimate adds the 10,500,000 the
  // question asks for.
  return {
    synthetic: true,
    keyTakeaways: takeaways,
    misconception: `“${myth.statement}” ${myth.explanation}`,
    practicePrompt: practice.question,
    solutionSteps: practice.steps,
    answer: amount + practice.explanation,
  };
}

/**
 * Writes the practice material as plain text, with bullets for the takeaways and numbers from 1
 * for the steps. The caller joins the returned sections with empty lines, so each one uses single
 * line breaks inside.
 */
function describeStudySupport(studySupport: StudySupport, sectionTitles: string[]): string[] {
  const sections = [
    studySupport.keyTakeaways.map((point) => `• ${point}`).join('\n'),
    studySupport.misconception,
    studySupport.practicePrompt,
    studySupport.solutionSteps.map((step, index) => `${index + 1}. ${step}`).join('\n'),
    studySupport.answer,
  ];
  // Title and section meet by index alone. A list with fewer than five titles would print
  // "undefined" as a heading, since nothing compares the lengths.
  return sections.map((section, index) => `${sectionTitles[index]}\n${section}`);
}
