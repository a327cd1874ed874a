/*
 * Draws a temple's ranking from `PantheonData` into list rows. `showTempleRank` hands each entry
 * to `fillTempleRow`, and the player's own row takes the same path with a flag that keeps it
 * filled even without an entry. A tap on a list row passes the temple and player id to `showTeam`,
 * which requests that player's team.
 */
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { medalPage, placeNumber } from '../ui/widgets/medals';
import { PantheonData, type PantheonRankClass } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';

type Row = Pick<UiOf<'Arena/temple_row'>, 'setPage'> & {
  getChild(name: 'text_rank' | 'text_name' | 'text_count'): { text: string };
  getChild(name: 'btn_player'): UiOf<'Common/player_head'>;
};

const NONE = '--';
const ODD = 0;
const EVEN = 1;
const OWN = 2;

/** Number of rows in every temple ranking. */
export const shownRows = (): number => numberSetting(Setting.TEMPLE_ROWS);

/** Fills a ranking row. In the player's own row, `place` is 0 if he has no rank yet. */
export function fillTempleRow(row: Row, place: number, entry: PantheonRankClass | undefined, isOwn = false): void {
  row.setPage('c_rank', medalPage(place));
  row.getChild('text_rank').text = place ? placeNumber(place) : NONE;
  row.setPage('c_none', entry || isOwn ? 0 : 1);
  // Place 1 gets page 1 and place 2 page 0; the own row has page 2 whatever its place.
  row.setPage('c_parity', isOwn ? OWN : place % 2 ? EVEN : ODD);
  // An empty row stops here with its place and pages set, while its name, points and head stay
  // untouched.
  if (!entry && !isOwn) return;
  row.getChild('text_name').text = entry
    ? LegionData.getLegName(entry.name, entry.factionUid)
    : LegionData.getLegName(CharData.charName);
  // A score of 0 is shown as 0; only a missing one becomes "--".
  row.getChild('text_count').text = TemplateReader.getLanguageById2(Text.PLAIN_POINTS, entry?.score ?? NONE);
  const head = row.getChild('btn_player');
  if (entry) PlayerHeadFrameLogic.showHeadOf(head, entry.icon);
  else PlayerHeadFrameLogic.updateHead(head);
}

/** Fills the small ranking of a temple, with the player's own row below. */
export function showTempleRank(box: UiOf<'Arena/temple_rank'>, temple: number): void {
  const ranking = PantheonData.inst.ranking(temple);
  box.getChild('text_name').text = TemplateReader.getTemplateById(TemplateReader.PANTHEON, temple)?.name ?? '';
  const list = box.getChild('lst_rank');
  list.itemRenderer = (index: number, item: UiOf<'Arena/temple_row'>) => {
    const entry = ranking[index];
    fillTempleRow(item, index + 1, entry);
    // A row may be rendered again, so the former handler goes first; otherwise one tap could send
    // several requests.
    item.offClick(list, showTeam).onClick(list, showTeam, [temple, entry?.playerUid ?? 0]);
  };
  // The count ignores the ranking's length: with 5 rows and 3 entries, rows 4 and 5 get
  // `undefined`.
  list.numItems = shownRows();
  const own = PantheonData.inst.ownRow(temple);
  fillTempleRow(box.getChild('com_rankSelf'), own?.rank ?? 0, own, true);
}

export function showTeam(temple: number, uid: number): void {
  // Rows without an entry pass uid 0, so tapping them sends nothing.
  if (uid) PantheonLogic.sendGetTempleEmbattleInfo(temple, uid);
}
