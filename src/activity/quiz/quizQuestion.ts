import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import { QA_QuestInfo, RIGHT_ANSWER } from './quizRecords';
import { columnText } from '../../core/columnText';

// Draws a question of the quiz, above the arena.

const QUESTION_TEXT = 108347;
const WORTH_TEXT = 108384;
const LETTERS: readonly TextId[] = [108351, 108352, 108353, 108354];

type Top = UiOf<'QuestionsAnswer/QuestionsAnswer.com_top'>;
type AnswerItem = UiOf<'QuestionsAnswer/QuestionsAnswer.com_top.lst_answer_item'>;

/** The texts of a question and of its answers, and the points for the right answer. */
const textsOf = (questionId: number) => TemplateReader.getTemplateById(TemplateReader.QUESTIONSANSWERS, questionId);

/** Shows a question with its number, and the points for the right answer. */
export function showQuestion(top: Top, { id, index: number }: QA_QuestInfo): void {
  const row = textsOf(id);
  top.getChild('text_question').text = TemplateReader.getLanguageById2(QUESTION_TEXT, number, row?.question ?? '');
  top.getChild('text_baseCount').text = TemplateReader.getLanguageById2(WORTH_TEXT, row?.score ?? 0);
}

/** Shows a text in place of the question, before and after the quiz. */
export function showNoQuestion(top: Top, text: TextId): void {
  top.getChild('text_question').text = TemplateReader.getLanguageById(text);
  top.getChild('text_baseCount').text = '';
}

/** Lists the answers. `marked` is the quadrant of the right answer once it is shown, and -1 before. */
export function drawAnswers(list: UiList, question: QA_QuestInfo | null, marked: number): void {
  const answers = question?.answers ?? [];
  const row = question ? textsOf(question.id) : undefined;
  const columnOf = (answer: number) => (answer === RIGHT_ANSWER ? 'answerRight' : `answerError${answer}`);
  list.itemRenderer = (quadrant: number, item: AnswerItem) => {
    const text = columnText(row, columnOf(answers[quadrant]));
    item.getChild('text_answer').text = TemplateReader.getLanguageById2(LETTERS[quadrant], text);
    item.setPage('c_right', quadrant === marked);
  };
  list.numItems = answers.length;
}
