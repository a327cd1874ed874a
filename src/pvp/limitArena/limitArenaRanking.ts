import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId, Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { LimitTimeArenaData } from './LimitTimeArenaData';

const POINTS_TEXT: TextId = 105140;
/** Rows of the small ranking: the headings, the three leaders, and the player himself. */
const HEADING_ROW = 0;
const OWN_ROW = 4;
export const RANK_ROWS = 5;
const OWN_COLOUR = '#54FFA0';
const OTHER_COLOUR = '#CDEBF2';

/** Pages of the controller `c_tab` of a row in the small ranking. */
enum RankRow {
  HEADING,
  LIGHT,
  DARK,
}

export type RankItem = UiOf<'AcEvent/Leitaimain.lst_rankph_item'>;

/** Draws a row of the small ranking: the headings, the three leaders, or the player himself. */
export function drawRankRow(item: RankItem, index: number): void {
  const { inst: contest } = LimitTimeArenaData;
  item.setPage('c_tab', backgroundOf(index));
  if (index === HEADING_ROW) {
    const headings = [Text.RANK, Text.NAME, POINTS_TEXT].map((text) => TemplateReader.getLanguageById(text));
    fillRankRow(item, headings);
  } else if (index === OWN_ROW) {
    const ownPlace = TemplateReader.getLanguageById2(Text.MY_PLACE, contest.m_rank || '--');
    fillRankRow(item, ['', ownPlace, String(contest.m_point)]);
  } else {
    const { name, power: points, playerUid } = contest.getRankData(index);
    const color = playerUid === CharData.playerUid ? OWN_COLOUR : OTHER_COLOUR;
    fillRankRow(item, [String(index), name, points ? ComFunConfig.frameValue2(points) : '--'], color);
  }
}

function backgroundOf(index: number): RankRow {
  if (index === HEADING_ROW) return RankRow.HEADING;
  return index % 2 ? RankRow.LIGHT : RankRow.DARK;
}

function fillRankRow(item: RankItem, [rank, name, points]: string[], color = OTHER_COLOUR): void {
  Object.assign(item.getChild('text_rank'), { text: rank, color });
  Object.assign(item.getChild('text_name'), { text: name, color });
  Object.assign(item.getChild('text_num'), { text: points, color });
}
