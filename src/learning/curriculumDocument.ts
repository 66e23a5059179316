import { assertValid, type Fields, getFields, isNonEmptyList } from '@/src/ledger/documentChecks';
import { hasDayFormat } from '@/src/ledger/recordChecks';

/** All lessons of one language, with information for editors. */
export interface Curriculum {
  schemaVersion: 1;
  curriculumId: string;
  locale: string;
  authoredAt: string;
  status: string;
  reviewedAtSemantics: string;
  audience: string;
  sourceUse: string;
  publicationGate: PublicationGate;
  stages?: CurriculumStage[];
  sourceRegistry?: SourceRegistryEntry[];
  lessons: CurriculumLesson[];
  editorialRevision: number;
  supplementAuthoredAt: string;
  supplementReviewType: string;
  extensionAuthoredAt: string;
  extensionReviewType: string;
  extensionChecklist: string;
  translationLocale?: string;
  translationVersion?: number;
  translationStatus?: string;
  translationSource?: string;
  translationSourceLocale?: string;
  translationAuthoredAt?: string;
  translationExtendedAt?: string;
  translationIndependentReviewedAt?: string | null;
}

export interface PublicationGate {
  publishable: boolean;
  required: string[];
}

export interface CurriculumStage {
  stageId: string;
  order: number;
  title: string;
  summary: string;
  lessonIds: string[];
}

export interface SourceRegistryEntry {
  id: string;
  url: string;
  accessedAt: string;
  validation: string;
}

export interface CurriculumLesson {
  lessonId: string;
  chapterId: string;
  version: number;
  locale: string;
  title: string;
  competencyId: string;
  objective: string;
  body: string;
  workedExample: WorkedExample;
  questions: CurriculumQuestion[];
  optionalAction: OptionalAction;
  sources: string[];
  reviewedAt: string;
  reviewType: string;
  independentReviewedAt: string | null;
  status: string;
  citedFigures?: CitedFigure[];
  studySupport: StudySupport;
  stageId?: string;
  translationLocale?: string;
  translationVersion?: number;
  translationStatus?: string;
  translationSourceLocale?: string;
  translationIndependentReviewedAt?: string | null;
}

export interface CurriculumQuestion {
  prompt: string;
  choices: CurriculumChoice[];
  correctIndex: number;
}

/** One of the possible answers to a question, with an explanation. */
export interface CurriculumChoice {
  text: string;
  explanation: string;
}

export interface OptionalAction {
  text: string;
  requiresSpending: boolean;
  maySkip: boolean;
  evidence: string;
}

export interface CitedFigure {
  claim: string;
  sourceId: string;
  asOf: string;
}

export interface WorkedExample {
  currency: string;
  description: string;
  arithmeticChecks: ArithmeticCheck[];
}

export interface ArithmeticCheck {
  expression: string;
  expected: number;
}

export interface StudySupport {
  synthetic: boolean;
  keyTakeaways: string[];
  misconception: string;
  practicePrompt: string;
  solutionSteps: string[];
  answer: string;
}

const isNonEmptyText = (value: unknown): value is string => typeof value === 'string' && value !== '';

function isHttpsUrl(value: unknown): boolean {
  try {
    return new URL(value as string).protocol === 'https:';
  } catch {
    return false;
  }
}

/** Checks the curriculum and returns it. Throws an error if it is invalid. */
export function validateCurriculum(document: unknown): Curriculum {
  assertValid(typeof document === 'object' && document !== null, 'Missing curriculum');
  const { schemaVersion, lessons, publicationGate, stages, sourceRegistry } = document as Fields;
  const { publishable } = getFields(publicationGate);
  assertValid(
    schemaVersion === 1 && isNonEmptyList(lessons) && typeof publishable === 'boolean',
    'Invalid curriculum',
  );

  const stageIds = stages === undefined ? null : validateStages(stages, lessons);
  const sourceIds = new Set(
    Array.isArray(sourceRegistry) ? sourceRegistry.map((entry) => String(getFields(entry).id)) : [],
  );
  const seenLessonIds = new Set<unknown>();
  for (const lessonEntry of lessons) {
    const lesson = getFields(lessonEntry);
    validateLesson(lesson, seenLessonIds, stageIds, sourceIds);
    assertValid(
      !publishable || (lesson.independentReviewedAt && lesson.status === 'published'),
      'Unreviewed lessons cannot be published',
    );
    seenLessonIds.add(lesson.lessonId);
  }
  return document as Curriculum;
}

/** Checks that each lesson belongs to exactly one stage. Returns the ids of the stages. */
function validateStages(stages: unknown, lessons: unknown[]): Set<unknown> {
  assertValid(isNonEmptyList(stages), 'Invalid stages');
  const knownLessonIds = new Set(lessons.map((lesson) => getFields(lesson).lessonId));
  const stageIds = new Set<unknown>();
  const lessonIdsInStages = new Set<unknown>();
  for (const stageEntry of stages) {
    const { stageId, order, title, lessonIds } = getFields(stageEntry);
    assertValid(
      isNonEmptyText(stageId) &&
        !stageIds.has(stageId) &&
        Number.isInteger(order) &&
        isNonEmptyText(title) &&
        isNonEmptyList(lessonIds),
      'Invalid stage',
    );
    stageIds.add(stageId);
    for (const lessonId of lessonIds) {
      assertValid(
        typeof lessonId === 'string' && knownLessonIds.has(lessonId) && !lessonIdsInStages.has(lessonId),
        'Invalid stage lesson',
      );
      lessonIdsInStages.add(lessonId);
    }
  }
  assertValid(lessonIdsInStages.size === knownLessonIds.size, 'Every lesson must belong to one stage');
  return stageIds;
}

function validateLesson(
  lesson: Fields,
  seenLessonIds: Set<unknown>,
  stageIds: Set<unknown> | null,
  sourceIds: Set<string>,
): void {
  const { lessonId, title, objective, body, version, stageId, citedFigures, sources, questions } = lesson;
  assertValid(
    lessonId &&
      !seenLessonIds.has(lessonId) &&
      title &&
      objective &&
      body &&
      Number.isInteger(version) &&
      (version as number) >= 1,
    'Invalid lesson',
  );
  assertValid(stageIds ? stageIds.has(stageId) : stageId === undefined, 'Invalid lesson stage');
  if (citedFigures !== undefined) {
    assertValid(isNonEmptyList(citedFigures), 'Invalid cited figures');
    assertValid(
      citedFigures.every((figure) => isValidFigure(getFields(figure), sourceIds)),
      'Cited figure needs a registered source and date',
    );
  }
  assertValid(isNonEmptyList(sources) && sources.every(isHttpsUrl), 'Missing lesson sources');
  assertValid(Array.isArray(questions) && questions.length >= 2, 'Missing quiz');
  assertValid(
    questions.every((question) => isValidQuestion(getFields(question))),
    'Invalid question',
  );
  const { requiresSpending, maySkip } = getFields(lesson.optionalAction);
  assertValid(requiresSpending === false && maySkip === true, 'Learning must not require spending');
}

function isValidFigure({ claim, sourceId, asOf }: Fields, sourceIds: Set<string>): boolean {
  return (
    isNonEmptyText(claim) && typeof sourceId === 'string' && sourceIds.has(sourceId) && hasDayFormat(asOf)
  );
}

function isValidQuestion({ prompt, choices, correctIndex }: Fields): boolean {
  return (
    Boolean(prompt) &&
    Array.isArray(choices) &&
    choices.length >= 2 &&
    choices.map(getFields).every((choice) => choice.text && choice.explanation) &&
    Number.isInteger(correctIndex) &&
    (correctIndex as number) >= 0 &&
    (correctIndex as number) < choices.length
  );
}
