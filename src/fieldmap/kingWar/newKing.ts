import { ComFunConfig } from '../../core/ComFunConfig';
import { clearHeroPortrait } from '../../core/heroPortrait';
import type { UiOf } from '../../engine/ui/UiComponent';
import { MinisterLogic } from '../../court/MinisterLogic';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { ResouMapData } from '../ResouMapData';
import { FlagPage, THRONE_GROUP } from './resultRow';

/**
 * Shows the new king: the leader of the legion with the most points in the group that fought for the throne. Without such a
 * legion, the page stays empty.
 */
export function showNewKing(view: UiOf<'AcEvent/Dynasty_end'>): void {
  const [winner] = ResouMapData.getFactionScoreInfoArr(THRONE_GROUP);
  const legion = winner ? LegionData.getLegionSimpleInfo(winner.factionUid) : null;

  // A leader without points is not in the scores.
  const scores = legion ? ResouMapData.ScoreInfoMap.get(legion.nUID)?.get(legion.leaderUid) : null;
  view.getChild('text_king').text = scores?.playerName || legion?.leaderName || '';
  // A king holds an office at court, whose record has his portrait: "portrait:frame".
  const office = legion && MinisterLogic.inst.getMinisterDataByPlayerUID(legion.leaderUid);
  const portrait = scores?.playerIcon || Number(office?.playerHeadInfo.split(':')[0] ?? 0);
  const figure = view.getChild('lod_player');
  if (portrait) ComFunConfig.createHeroSpineAni(figure, null, portrait);
  else clearHeroPortrait(figure);

  view.getChild('text_legion').text = legion ? ComFunConfig.getFormatName(legion.strIconName, legion.strName) : '';
  const flag = view.getChild('btn_legion');
  flag.visible = !!legion;
  if (!legion) return;
  LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, IN_WINDOW, legion.nUID);
  flag.setPage('type', FlagPage.KING);
}
