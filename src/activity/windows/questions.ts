import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';

// Questions of a survey or quiz (`Activity_DiaoCha`). The player chooses some of the options of a question, or writes a
// text.

const NEXT_TEXT = 110343;

export type Question = RowOf<typeof TemplateReader.DIAOCHA>;
type Option = UiButton<'Common/DiaoCha.com_qa.lst_answer_item'>;
/** Indexes of the chosen options, or a text that the player has written. */
export type Answer = number[] | string;

/** Value of the column `max` of questions that the player answers with a text of his own. */
export const FREE_TEXT = -1;

/** Pages of the controller `c_state` of an option. They mark the right and wrong options after a wrong answer. */
enum Mark {
  NONE,
  WRONG,
  MISSED,
  RIGHT,
}

/** Draws a question, its number, and the buttons that lead to the questions before and after it. */
export function drawQuestion(
  qa: UiOf<'Common/DiaoCha.com_qa'>,
  question: Question,
  index: number,
  count: number,
): void {
  const isFreeText = question.max === FREE_TEXT;
  qa.getChild('text_question').text = `${index + 1}. ${question.question}`;
  qa.getChild('lst_answer').visible = !isFreeText;
  qa.getChild('com_text').visible = isFreeText;
  qa.getChild('btn_next1').visible = index > 0;
  refPro(qa, index, count);
}

/** Draws the progress, and the title of the button that leads to the next question. */
function refPro(qa: UiOf<'Common/DiaoCha.com_qa'>, index: number, count: number): void {
  const bar = qa.getChild('bar_persent');
  [bar.max, bar.value] = [count, index + 1];
  const isLast = index === count - 1;
  qa.getChild('btn_next2').text = TemplateReader.getLanguageById(isLast ? Text.CONFIRM : NEXT_TEXT);
}

/**
 * Lists the options of a question. `chosen` contains the indexes of those that the player has chosen. With
 * `showsMistakes`, each option is marked as right or wrong.
 */
export function refChoose(
  list: UiList,
  question: Question,
  chosen: readonly number[],
  showsMistakes: boolean,
  choose: (option: number) => void,
): void {
  const options = question.option.split('|');
  const rightOptions = splitList(question.answer, '|').map(Number);
  const onRenderChoose = (index: number, item: Option) => {
    const isChosen = chosen.includes(index);
    const isRightOption = rightOptions.includes(index + 1);
    item.text = options[index];
    item.name = `option_${index}`;
    item.selected = isChosen;
    item.setPage('c_state', showsMistakes ? markOf(isChosen, isRightOption) : Mark.NONE);
    // If only one option can be chosen, a tap on another option replaces it.
    item.enabled = isChosen || question.max === 1 || chosen.length < question.max;
    item.offAll(item);
    item.onClick(item, () => choose(index));
  };
  list.itemRenderer = onRenderChoose;
  list.numItems = options.length;
}

/** The questions of a survey or quiz, in their order. */
export const questionsOf = (questionSet: number): Question[] =>
  TemplateReader.getTemplateArray(TemplateReader.DIAOCHA)
    .filter(({ planID }) => planID === questionSet)
    .sort((a, b) => a.id - b.id);

function markOf(isChosen: boolean, isRightOption: boolean): Mark {
  if (isRightOption) return isChosen ? Mark.RIGHT : Mark.MISSED;
  return isChosen ? Mark.WRONG : Mark.NONE;
}

/** Whether all chosen options are right, and as many are chosen as required. `answer` has their numbers from 1. */
export function isRight({ answer, max }: Pick<Question, 'answer' | 'max'>, chosen: readonly number[]): boolean {
  const rightOptions = splitList(answer, '|').map(Number);
  const isEnough = chosen.length >= Math.min(rightOptions.length, max);
  return isEnough && chosen.every((option) => rightOptions.includes(option + 1));
}

/** Adds an option, or removes it if it is already chosen. With too many options, the one chosen first is removed. */
export function doSltAns(chosen: readonly number[], option: number, max: number): number[] {
  if (chosen.includes(option)) return chosen.filter((chosenOption) => chosenOption !== option);
  const kept = chosen.length >= max ? chosen.slice(1) : chosen;
  return [...kept, option];
}
