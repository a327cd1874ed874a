import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { medalPage, placeNumber } from '../../ui/widgets/medals';
import { PantheonData, type PantheonRankClass } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';

type Row = Pick<UiOf<'Arena/temple_row'>, 'setPage'> & {
  getChild(name: 'text_rank' | 'text_name' | 'text_count'): { text: string };
  getChild(name: 'btn_player'): UiOf<'Common/player_head'>;
};

const NONE = '--';

/** Pages of the controller `c_parity`. */
enum Background {
  LIGHT,
  DARK,
  /** The player's own row below the list. */
  OWN,
  /** The player's entry in the list. */
  LISTED,
}

/** Number of rows in every temple ranking. */
export const shownRows = (): number => numberSetting(Setting.TEMPLE_ROWS);

/** Fills a place of a temple's ranking. In the player's own row, `place` is 0 if he has no rank yet. */
export function fillTempleRow(
  row: Row,
  place: number,
  entry: PantheonRankClass | undefined,
  { isOwn = false } = {},
): void {
  const isVacant = !entry && !isOwn;
  row.setPage('c_rank', medalPage(place));
  row.getChild('text_rank').text = place ? placeNumber(place) : NONE;
  row.setPage('c_none', isVacant);
  row.setPage('c_parity', backgroundOf(place, entry, isOwn));
  if (isVacant) return;
  row.getChild('text_name').text = entry
    ? LegionData.getLegName(entry.name, entry.factionUid)
    : LegionData.getLegName(CharData.charName);
  row.getChild('text_count').text = TemplateReader.getLanguageById2(Text.PLAIN_POINTS, entry?.score ?? NONE);
  const head = row.getChild('btn_player');
  if (entry) PlayerHeadFrameLogic.showHeadOf(head, entry.icon);
  else PlayerHeadFrameLogic.updateHead(head);
}

function backgroundOf(place: number, entry: PantheonRankClass | undefined, isOwnRow: boolean): Background {
  if (isOwnRow) return Background.OWN;
  if (entry?.playerUid === CharData.playerUid) return Background.LISTED;
  return place % 2 ? Background.DARK : Background.LIGHT;
}

/** Fills the small ranking of a temple, with the player's own row below. A tap on a row shows that player's team. */
export function showTempleRank(box: UiOf<'Arena/temple_rank'>, temple: number): void {
  const ranking = PantheonData.inst.ranking(temple);
  box.getChild('text_name').text = TemplateReader.getTemplateById(TemplateReader.PANTHEON, temple)?.name ?? '';
  const list = box.getChild('lst_rank');
  list.itemRenderer = (index: number, row: UiOf<'Arena/temple_row'>) => {
    const entry = ranking[index];
    fillTempleRow(row, index + 1, entry);
    row.offClick(list, showTeam).onClick(list, showTeam, [temple, entry?.playerUid ?? 0]);
  };
  list.numItems = shownRows();
  const ownEntry = PantheonData.inst.ownRow(temple);
  fillTempleRow(box.getChild('com_rankSelf'), ownEntry?.rank ?? 0, ownEntry, { isOwn: true });
}

/** Opens a window with the player's team in a temple. */
export function showTeam(temple: number, playerUid: number): void {
  if (playerUid) PantheonLogic.sendGetTempleEmbattleInfo(temple, playerUid);
}
