import { ComFunConfig } from '../../core/ComFunConfig';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiTreeNode } from '../../engine/ui/UiTreeNode';
import { CharData } from '../../player/CharData';
import { GuideMissionLogic } from '../../tasks/GuideMissionLogic';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { drawStateButton } from '../stateButton';
import { type BStrongerClass, getContrastInfo, gradeOf } from '../strengthCompared';

// The comparison on the page `ActivityGettingStronger`: a reward for the power of the five strongest heroes, the
// player's values beside the usual ones, and advice for common questions.

type PowerArea = UiOf<'Welfare/GettingStronger.com_power'>;
type ComparedItem = UiOf<'Welfare/GettingStronger.com_power.lst_contrast_item'>;

// Column `type` of the table `LINEUPRECOMMEND`
const POWER_STEPS = 2;
const ADVICE_ROWS = 3;
const ANSWER_ROW = 'ui://Welfare/advice_answer';
const TOP_FIVE_TEXT = 108251;

const rowsOfType = (type: number) =>
  TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND).filter((row) => row.type === type);

/** Draws the comparison. When the player returns from a window that it has opened, `page` opens again. */
export function drawPower(page: ComponentBasis, area: PowerArea): void {
  drawPowerReward(area);

  const comparedValues = getContrastInfo();
  const list = area.getChild('lst_contrast');
  list.setRenderer(page, (index: number, item: ComparedItem) => ShowContrastInfo(page, item, comparedValues[index]));
  list.numItems = comparedValues.length;

  setHelpRenderer(area);
}

/** Draws the next reward for the power of the five strongest heroes, or the last reward if all are claimed. */
function drawPowerReward(area: PowerArea): void {
  const rewards = rowsOfType(POWER_STEPS);
  const lastClaimedId = CharData.LineUp?.rewardId ?? 0;
  const nextReward = lastClaimedId ? rewards.find(({ id }) => id === lastClaimedId + 1) : rewards[0];
  const shownReward = nextReward ?? rewards.at(-1);

  const { ToFivePower: power } = CharData;
  const box = area.getChild('com_step');
  box.getChild('text_power_player').text = TemplateReader.getLanguageById2(
    TOP_FIVE_TEXT,
    ComFunConfig.frameValue2(power),
  );
  box.getChild('text_power').text = ComFunConfig.frameValue2(shownReward?.power ?? 0);
  fillRewards(box.getChild('lst_rewards'), shownReward?.rewards);

  const isReached = !!nextReward && power >= nextReward.power;
  const statusOfNext = isReached ? CLAIMABLE : WAITING;
  const status = nextReward ? statusOfNext : CLAIMED;
  drawStateButton(box.getChild('btn_rewards'), status, { go: null }, GuideMissionLogic.sendGetTopFivePowerReward);
}

/** Compares one of the player's values with the usual value at his level, and leads to where he can improve it. */
function ShowContrastInfo(
  page: ComponentBasis,
  item: ComparedItem,
  { name, value, Max: usualValue, go }: BStrongerClass,
): void {
  const { text: grade, color } = gradeOf(value, usualValue);
  item.getChild('title').text = `${TemplateReader.getLanguageById(name)}:`;
  const bar = item.getChild('bar_item');
  [bar.max, bar.value] = [usualValue, Math.min(value, usualValue)];
  item.getChild('text_tips').text = TemplateReader.getLanguageById(grade);
  item.getChild('text_tips').color = color;
  item.getChild('btn_jump').offAll(page);
  item.getChild('btn_jump').onClick(page, () => go(page));
}

/**
 * Lists questions, which open to show advice. A row has a question, and in "answer|answer" and "text|text" an advice
 * for each answer.
 */
function setHelpRenderer(area: PowerArea): void {
  const help = area.getChild('com_help').getChild('lst_help');
  const isFilled = help.rootNode.children.length > 0;
  if (isFilled) return;

  help.treeNodeRender = drawAdvice;
  for (const { title2: question, title3: answers, title4 } of rowsOfType(ADVICE_ROWS)) {
    const texts = splitPlaces(title4, '|');
    // A question is a folder in the list, which opens to show its answers.
    const isFolder = true;
    const folder = help.rootNode.addChild(new UiTreeNode(isFolder));
    folder.data = { title: question };
    splitPlaces(answers, '|').forEach((answer, index) => {
      folder.addChild(new UiTreeNode(!isFolder, ANSWER_ROW)).data = { title: answer, text: texts[index] ?? '' };
    });
  }
  const [firstQuestion] = help.rootNode.children;
  if (firstQuestion) firstQuestion.expanded = true;
  help.refresh();
}

/** Draws a question, or an answer with its advice. */
function drawAdvice(node: UiTreeNode, row: UiOf<'Welfare/advice_question' | 'Welfare/advice_answer'>): void {
  const { title, text = '' } = node.data as { title: string; text?: string };
  row.getChild('title').text = title;
  if (node.isFolder) row.setPage('c_open', node.expanded);
  else (row as UiOf<'Welfare/advice_answer'>).getChild('text_tips').text = text;
}
