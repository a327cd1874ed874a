/*
 * Checks one after another whether the king can favour a player, and answers with a prompt at the
 * first obstacle. If nothing stands in the way, a question box opens, and only its OK handler
 * sends the request. The records of `PalaceData` are read here but not changed.
 */
import { rankName } from '../core/names';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { officerOf } from './palace/candidates';
import { PalaceData } from './PalaceData';
import { KingGift } from './giftRules';
import { PalaceLogic } from './PalaceLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';

const ASK_FAVOUR_TEXT = 1106093;
const FAVOURED_TODAY_TEXT = 1106056;
const HIGHEST_TEXT = 1106091;
const NO_FAVOURS_LEFT_TEXT = 1106092;
const LEFT_POST_TEXT = 1106097;
const NO_OFFICER_TEXT = 1106108;

/** Asks the king to confirm that an officer rises by one rank, or shows why the favour is not possible. */
export function offerFavour(playerUid: number): void {
  const { GraceData } = PalaceData.inst;
  const officer = officerOf(playerUid);
  if (!officer) {
    // Neither case has a current officer. A record in `mapGraceData` tells a player who has left
    // his post from one without any.
    prompt(GraceData.mapGraceData[playerUid] ? LEFT_POST_TEXT : NO_OFFICER_TEXT);
    return;
  }
  const { name, officerLevel: rank, allGt: favoursReceived } = officer;
  const nextRank = TemplateReader.getCityOfficerLevelNextTemplateById(rank);
  // The order decides which reason is shown: the limit of the day comes last, after everything
  // that concerns the officer himself.
  if (GraceData.isFavouredToday(playerUid)) prompt(FAVOURED_TODAY_TEXT);
  else if (!nextRank) prompt(HIGHEST_TEXT, rankName(rank));
  else if (favoursReceived >= numberSetting(Setting.MOST_FAVOURS)) prompt(NO_FAVOURS_LEFT_TEXT, name, favoursReceived);
  else if (!GraceData.getSurplusGraceValue()) prompt(Text.LIMIT_OF_TODAY);
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(ASK_FAVOUR_TEXT, name, rankName(rank), nextRank.name),
      okHandler: Callback.of(null, () => PalaceLogic.sendCityPosKingGift(KingGift.FAVOUR, String(playerUid))),
    });
}
