import { text } from '../../core/languageText';
import { PrestigeReward } from '../rules';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';

// The prestige that the player has earned this week by his missions for the legion, and the reward boxes that it opens.

const PRESTIGE_TEXT = 601636;

const BOXES = ['com_box1', 'com_box2', 'com_box3'] as const;
const BOX_CLAIMED = 1;

/** Pages of the controller "c_get" for a weekly reward box. */
enum BoxPage {
  NOT_REACHED,
  CLAIMABLE,
  CLAIMED,
}

type OwnTasks = UiOf<'Common/com_OwnTask'>;

export function bindWeeklyBoxes(view: OwnTasks): void {
  BOXES.forEach((name, i) => view.getChild(name).onClick(view, () => openBox(view, i)));
}

/** Shows the prestige that the player has earned this week, and the reward boxes that it opens. */
export function showWeeklyPrestige(view: OwnTasks): void {
  const { prestige, aryState } = LegionData.inst.m_pLegionMission_Person;
  const boxes = weeklyBoxes();
  view.getChild('text_num').text = text(PRESTIGE_TEXT, prestige);
  const bar = view.getChild('bar_progress');
  bar.max = boxes.at(-1)?.point ?? 1;
  bar.value = prestige;
  boxes.forEach(({ point }, i) => {
    const box = view.getChild(BOXES[i]);
    const unclaimedPage = prestige >= point ? BoxPage.CLAIMABLE : BoxPage.NOT_REACHED;
    box.title = String(point);
    box.setPage('c_get', aryState[i] === BOX_CLAIMED ? BoxPage.CLAIMED : unclaimedPage);
  });
}

/** Claims a weekly reward box, or shows what is in it. */
function openBox(view: OwnTasks, index: number): void {
  const { m_pLegionMission_Person: missions } = LegionData.inst;
  const { id, point, rewards } = weeklyBoxes()[index];
  const canClaim = missions.aryState[index] !== BOX_CLAIMED && missions.prestige >= point;
  if (canClaim) LegionLogic.sendGetPersonWeekReward(id);
  else openPanel(P.COMMON_BOXREVIEW, { reward: rewards, ArrowState: 0, BoxCom: view.getChild(BOXES[index]) });
}

/** Table rows of the weekly reward boxes, which the player earns by his prestige. */
function weeklyBoxes() {
  return TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD)
    .filter(({ type }) => type === PrestigeReward.WEEKLY_BOX)
    .slice(0, BOXES.length);
}
