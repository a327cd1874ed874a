import { ComFunConfig } from '../core/ComFunConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { measureText } from '../engine/ui/UiText';
import { ActivityCrossPreheatLogic, type PastSeason } from './ActivityCrossPreheatLogic';

// Results of earlier seasons, in which four servers competed. They are requested for one season at a time, when the
// player looks at them. The reply calls `showHistory`.

const SEASON_TEXT = 110060;
const OUR_RANK_TEXT = 110066;
const BEST_PLAYER_TEXT = 110067;
const BEST_LEGION_TEXT = 110068;
/** Types of the best legion and the best player in the results of a season. */
const BEST_LEGION = -1;
const BEST_PLAYER = -2;
/** `shownSeason` of a request for the latest season. */
const LATEST_SEASON = 0;
const FIRST_SEASON = 1;
/** The two blocks of the history: rankings of players, rankings of legions. */
const BLOCKS = [0, 1] as const;
/** Number of dashes that fit into a line without the text at its end. */
const DASHES_PER_LINE = 28;
const BLOCK_EDGE = 23;
const ROW_GAP = 5;

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;

/** Length of a text in digits. Characters outside of ASCII are twice as wide as a digit, so each counts as two. */
const lengthOf = (text: string): number => {
  const isAscii = (character: string) => character.charCodeAt(0) < 128;
  return [...text].reduce((sum, character) => sum + (isAscii(character) ? 1 : 2), 0);
};

/**
 * Dashes that fill the rest of a line that ends with `text`. `dash` and `digit` are the widths of "- " and "0" in
 * pixels.
 */
const dashesFor = (text: string, dash: number, digit: number): string => {
  const freeWidth = DASHES_PER_LINE * dash - lengthOf(text) * digit;
  return '- '.repeat(Math.max(0, Math.round(freeWidth / dash)));
};

export class PastSeasons {
  /** Number of the season whose results are shown; 0 for the latest one. */
  private shownSeason = 0;

  constructor(private readonly view: UiOf<'Rise/Rise_CrossPreheat.com_past'>) {
    view.getChild('lst_message').setRenderer(this, this.drawBlock);
    this.bestPart.getChild('btn_add_l').onClick(this, () => this.changeSeason(-1));
    this.bestPart.getChild('btn_add_r').onClick(this, () => this.changeSeason(1));
  }

  private get bestPart() {
    return this.view.getChild('com_best');
  }

  private get shownRecord() {
    return ActivityCrossPreheatLogic.history.get(this.shownSeason);
  }

  /** Shows the latest season when the player opens the tab. */
  open(): void {
    this.shownSeason = LATEST_SEASON;
    this.showHistory();
    ActivityCrossPreheatLogic.sendHistoryGetReq(LATEST_SEASON);
  }

  /** Shows the results of the previous season (`delta` -1) or of the next one (1). */
  private changeSeason(delta: number): void {
    const { total: latestSeason } = ActivityCrossPreheatLogic;
    const season = this.shownSeason + delta;
    const isFinished = season >= FIRST_SEASON && season <= latestSeason;
    if (!isFinished) return;
    this.shownSeason = season;
    ActivityCrossPreheatLogic.sendHistoryGetReq(season);
  }

  /** Shows the results of a season, with arrows to the seasons before and after it. */
  showHistory(): void {
    const { total: latestSeason } = ActivityCrossPreheatLogic;
    const past = this.view;
    const hasNoSeason = latestSeason < FIRST_SEASON;
    past.setPage('c_data', hasNoSeason);
    if (hasNoSeason) return;
    if (this.shownSeason === LATEST_SEASON) this.shownSeason = latestSeason;
    this.bestPart.getChild('btn_add_l').visible = this.shownSeason > FIRST_SEASON;
    this.bestPart.getChild('btn_add_r').visible = this.shownSeason < latestSeason;
    const { shownRecord: record } = this;
    if (!record) return;
    this.showBest(record);
    past.getChild('lst_message').numItems = BLOCKS.length;
  }

  /** Shows the rank of the player's own server, and the best legion and player of the season. */
  private showBest({ season, rank, hisMap }: PastSeason): void {
    const { bestPart } = this;
    const language = TemplateReader.getLanguageById2;
    const nameOf = (type: number) => hisMap.get(type)?.cn ?? TemplateReader.getLanguageById(Text.NONE_YET);
    bestPart.getChild('text_title2').text = language(SEASON_TEXT, season);
    bestPart.getChild('text_rank').text = language(OUR_RANK_TEXT, rank);
    bestPart.getChild('text_legion_name').text = language(BEST_LEGION_TEXT, nameOf(BEST_LEGION));
    bestPart.getChild('text_name').text = language(BEST_PLAYER_TEXT, nameOf(BEST_PLAYER));
  }

  /** Draws the records of all rankings of players, or those of all rankings of legions. */
  private drawBlock(index: number, block: UiOf<'Rise/Rise_CrossPreheat.com_past.lst_message_item'>): void {
    const rankings = ActivityCrossPreheatLogic.getCfgMap().get(BLOCKS[index]) ?? [];
    const list = block.getChild('lst_rank');
    list.setRenderer(this, (row: number, item: UiOf<'Rise/cross_record'>) => this.drawRecord(rankings[row], item));
    list.numItems = rankings.length;
    const rowHeight = (list.getChildAt(0)?.height ?? 0) + ROW_GAP;
    list.height = rowHeight * rankings.length;
    block.height = list.height + BLOCK_EDGE;
  }

  /** Draws the winner of a ranking and his result. Dashes fill the line between them. */
  private drawRecord(
    { ranktype, title, text: resultText, text2: noResultText }: Ranking,
    item: UiOf<'Rise/cross_record'>,
  ): void {
    const winner = this.shownRecord?.hisMap.get(ranktype);
    const result = winner ? resultText.replace('{s1}', ComFunConfig.frameValue2(winner.val)) : noResultText;
    const dashes = item.getChild('text_none');
    const widthOf = (text: string) => measureText(text, dashes.fontSize, dashes.font);
    const hasNoResult = !winner;
    item.setPage('c_data', hasNoResult);
    item.getChild('title').text = title;
    item.getChild('text_player_name').text = winner?.cn ?? '';
    item.getChild('text_dec').text = result;
    dashes.text = dashesFor(result, widthOf('- '), widthOf('0'));
  }
}
