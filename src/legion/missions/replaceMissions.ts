import { text } from '../../core/languageText';
import { costCount } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxID } from '../../core/MessageBoxID';
import { nextPrice } from '../../core/nextPrice';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionMission_PersonItem } from '../LegionMission_Person';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// The player can replace his missions for the legion by new ones.

const RARE_QUALITY_SETTING = 915046;
const NOTHING_TO_REPLACE_TEXT = 601658;
const ASK_RESET_RARE_TEXT = 601702;
const ASK_RESET_TEXT = 601703;
const RARE_IS_LOST_TEXT = 601619;

/** Gold for the next replacement of the missions. */
export function resetPrice(): number {
  const prices = splitList(TemplateReader.getGameConfig(Setting.MISSION_RESET_PRICES));
  return costCount(nextPrice(prices, LegionData.inst.m_pLegionMission_Person.refreshTimes));
}

/** Replaces the free missions by new ones for gold, after a question. */
export function askForReset(freeMissions: readonly LegionMission_PersonItem[]): void {
  if (!freeMissions.length) {
    prompt(NOTHING_TO_REPLACE_TEXT);
    return;
  }
  const price = resetPrice();
  openPanel(P.COMMON_MESSAGEBOX, {
    ...resetQuestion(freeMissions, price),
    price,
    // The question closes when the price changes.
    about: resetPrice,
    okHandler: Callback.of(null, () => resetMissions(price)),
  });
}

/**
 * The question before missions are replaced. A player who has switched it off is still asked before he loses a rare
 * mission.
 */
function resetQuestion(freeMissions: readonly LegionMission_PersonItem[], price: number) {
  const losesRare = freeMissions.some(({ row }) => row.quality >= numberSetting(RARE_QUALITY_SETTING));
  const isSwitchedOff = MessageBox.IsPopupHide(MessageBoxID.LEGION_TASK_RESET, price);
  if (isSwitchedOff && losesRare) return { state: MessageBoxKind.QUESTION, content: text(RARE_IS_LOST_TEXT) };
  // If this question is switched off, the message box does not appear and answers with "yes" at once.
  return {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: MessageBoxID.LEGION_TASK_RESET,
    content: text(losesRare ? ASK_RESET_RARE_TEXT : ASK_RESET_TEXT, price),
  };
}

/** Buys new missions. If the player lacks gold, shows where he gets it. */
function resetMissions(price: number): void {
  const { RESOURCE_ID_GOLD } = GameDataConfig;
  if (CharData.getResValue(RESOURCE_ID_GOLD) >= price) LegionLogic.sendRefreshPersonMission();
  else openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: RESOURCE_ID_GOLD, demandNum: price });
}
