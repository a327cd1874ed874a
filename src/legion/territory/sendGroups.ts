import { confirmCityLevel, mayCallLegion } from '../../citywar/sendToWar';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { CityData } from '../../worldmap/CityData';
import { CAPITAL, CityState, Side, WarType } from '../../worldmap/cityRules';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { isWarTime } from './cityActions';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// Sends troop groups of the legion to a city, for the attack or for its defence.

/** Sends the selected groups, after the questions about the city's level and about a rally. */
export function sendGroups(cityID: number, side: Side, groupUids: number[]): void {
  // Truces forbid attacks on ordinary cities, but neither their defence nor crusades.
  const isTruceRespected = CityData.isNormalCity(cityID) && side === Side.ATTACK;
  if (isTruceRespected && !isWarTime()) return;
  confirmCityLevel(cityID, side, () => askForRally(cityID, side, groupUids));
}

/** Sends the groups, and asks before whether to set a rally, which calls the other members to the attack too. */
function askForRally(cityID: number, side: Side, aryArmy: number[]): void {
  const { inst } = LegionData;
  const send = (rallies: boolean) => LegionLogic.sendAdjustArmy({ cityID, aryArmy, rallies }, side as 1 | 2);
  const isWarEnding = (CityData.inst.getCityInfo(cityID)?.m_nState ?? 0) >= CityState.ENDING;
  const canRally = side === Side.ATTACK && !isWarEnding && mayCallLegion(cityID);
  if (!canRally) {
    send(false);
    return;
  }
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(Text.ASK_RALLY, inst.getSurplusJihuoValue(), inst.getMaxJihuoValue()),
    IsMaskClick: false,
    okHandler: Callback.of(null, send, [true]),
    ...leftButtonAnswer(Text.NO, Callback.of(null, send, [false])),
  });
}

/** Sides on which the player's legion can fight for the city. Cities for crusades can only be attacked. */
export function openSides(cityID: number): Side[] {
  const city = CityData.inst.getCityInfo(cityID);
  const isForCrusades = !CityData.isNormalCity(cityID);
  if (isForCrusades) return [Side.ATTACK];
  if (!city || city.m_temCity?.cityType === CAPITAL) return [];
  if (city.isMyLegion()) return [Side.DEFENCE];
  if (city.isAttackedByMyLegion()) return [Side.ATTACK];
  // All legions defend a city together when an NPC army is about to arrive.
  const isNpcNear = city.m_nAtkRemain < CharData.time + numberSetting(Setting.NPC_ATTACK_NOTICE);
  if (city.m_nWarType === WarType.NPC && isNpcNear) return [Side.DEFENCE];
  return [Side.ATTACK, Side.DEFENCE];
}
