/*
 * Fills the ranking view from `GodOfWarData.inst` and keeps no copy of the data. `onDisplay`
 * writes the player's own place and then sets the list's length, and the list draws its rows
 * through `drawPlace`. Each row reads `rankInfo` at the moment it is drawn, so `onDisplay` has to
 * be called again after new data arrives.
 */
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { ComFunConfig } from '../../core/ComFunConfig';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { medalPage, placeNumber } from '../../ui/widgets/medals';
import { GodOfWarData } from './GodOfWarData';
import { showGrade } from './gradePictures';

const UNRANKED_TEXT = 912077;
const WIN_RATE_TEXT = 912079;
const SHOWN_PLACES = 100;
const DEFAULT_PORTRAIT = '1018:0';

/** Pages of the controller `c_data`. */
enum Entry {
  PLAYER,
  NONE,
}

/** Ranking of the God of War contest's current season, with the player's own place below. */
export class GodOfWarRank {
  constructor(private readonly view: UiOf<'Arena/GodRank.com_rank'>) {
    view.getChild('lst_content').setRenderer(this, this.drawPlace);
  }

  /** Shows the player's own place, points and victories, and the leaders. */
  onDisplay(): void {
    const { view } = this;
    const { selfRank, selfScore, selfRatio: winRate, rankInfo } = GodOfWarData.inst;
    const isRanked = selfRank > 0;
    // Without a place, points and win rate both read "--", even if `selfScore` holds a number.
    const rankedText = (text: TextId, value: string | number) =>
      TemplateReader.getLanguageById2(text, isRanked ? value : '--');
    view.setPage('c_data', isRanked ? Entry.PLAYER : Entry.NONE);
    view.setPage('c_rank', medalPage(selfRank));
    view.getChild('text_integral').text = rankedText(Text.MATCH_POINTS, selfScore);
    view.getChild('text_probability').text = rankedText(WIN_RATE_TEXT, winRate);
    view.getChild('text_own_rank').text = isRanked
      ? placeNumber(selfRank)
      : TemplateReader.getLanguageById(UNRANKED_TEXT);

    // The player's portrait, his title and his grade.
    PlayerHeadFrameLogic.updateHead(view.getChild('com_playerhead'));
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_appellation'), PlayerHeadFrameLogic.inst.m_nCurID);
    showGrade(view);

    // An empty ranking with its request still open gives no rows at all, instead of 100 that look
    // vacant. If entries are already there, they stay visible during a new request.
    const isLoading = !rankInfo.length && Requests.isOpen(Proto.API.ProtoClash_ClashGetBaseInfoReq);
    view.getChild('lst_content').numItems = isLoading ? 0 : SHOWN_PLACES;
  }

  /** Draws one place of the ranking. At the beginning of a season, many places have no player yet. */
  private drawPlace(index: number, item: UiOf<'Arena/god_row'>): void {
    // `rankInfo` has to be ordered by place, since the index alone decides it: index 0 is place 1.
    // With 30 players, indexes 30 to 99 find no entry, and places 31 to 100 get an empty name, the
    // default portrait and the grade for score 0.
    const player = GodOfWarData.inst.rankInfo[index];
    const place = index + 1;
    item.setPage('c_rank', medalPage(place));
    item.setPage('c_data', player ? Entry.PLAYER : Entry.NONE);
    item.getChild('text_rank').text = placeNumber(place);
    item.getChild('text_name').text = player ? ComFunConfig.getFormatName(player.brief, player.name) : '';
    item.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.MATCH_POINTS, player?.score ?? '');
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_playerhead'), player?.icon ?? DEFAULT_PORTRAIT);
    showGrade(item, GodOfWarData.getTemGrades(player?.score ?? 0));
    // A row can be drawn again for another player or for none, so the earlier handler is removed
    // first. Otherwise a tap could still open the previous player's information.
    item.offClick(this, this.showPlayer);
    if (player?.playerUid) item.onClick(this, this.showPlayer, [player.playerUid]);
  }

  private showPlayer(uid: number): void {
    openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid, fromKF: true });
  }
}
