/*
 * Fills the ranking list and the player's own row from `GodOfWarData`, which must hold the
 * server's reply for real entries to appear. `onDisplay` reads that data afresh and sets the
 * number of rows; the list then calls `drawPlace` for its rows. Clicking a row with a known player
 * opens his information.
 */
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { ComFunConfig } from '../core/ComFunConfig';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { medalPage, placeNumber } from '../ui/widgets/medals';
import { GodOfWarData } from './GodOfWarData';
import { showGrade } from './gradePictures';

const UNRANKED_TEXT = 912077;
const RATIO_TEXT = 912079;
const SHOWN_PLACES = 100;
const DEFAULT_PORTRAIT = '1018:0';

/** Ranking of the God of War contest's current season, with the player's own place below. */
export class GodOfWarRank {
  constructor(private readonly view: UiOf<'Arena/GodRank.com_rank'>) {
    view.getChild('lst_content').setRenderer(this, this.drawPlace);
  }

  onDisplay(): void {
    const { view } = this;
    const { selfRank, selfScore, selfRatio, rankInfo } = GodOfWarData.inst;
    // A rank of 0 means no place, so score and ratio both show as "--" even though the data holds
    // values for them.
    const rankedText = (text: TextId, value: string | number) =>
      TemplateReader.getLanguageById2(text, selfRank ? value : '--');
    view.setPage('c_data', selfRank ? 0 : 1);
    view.setPage('c_rank', medalPage(selfRank));
    view.getChild('text_integral').text = rankedText(Text.MATCH_POINTS, selfScore);
    view.getChild('text_probability').text = rankedText(RATIO_TEXT, selfRatio);
    view.getChild('text_own_rank').text = selfRank
      ? placeNumber(selfRank)
      : TemplateReader.getLanguageById(UNRANKED_TEXT);
    PlayerHeadFrameLogic.updateHead(view.getChild('com_playerhead'));
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_appellation'), PlayerHeadFrameLogic.inst.m_nCurID);
    showGrade(view);
    // An empty list while the request is under way shows no rows. Once it is answered, 100 rows
    // appear even if fewer fighters came.
    const isLoading = !rankInfo.length && Requests.isOpen(Proto.API.ProtoClash_ClashGetBaseInfoReq);
    view.getChild('lst_content').numItems = isLoading ? 0 : SHOWN_PLACES;
  }

  private drawPlace(index: number, item: UiOf<'Arena/god_row'>): void {
    // Undefined beyond the last fighter: with 30 entries, index 30 is drawn as place 31 without a
    // name and with the default portrait.
    const entry = GodOfWarData.inst.rankInfo[index];
    item.setPage('c_rank', medalPage(index + 1));
    item.setPage('c_data', entry ? 0 : 1);
    item.getChild('text_rank').text = placeNumber(index + 1);
    item.getChild('text_name').text = entry ? ComFunConfig.getFormatName(entry.brief, entry.name) : '';
    item.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.MATCH_POINTS, entry?.score ?? '');
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_playerhead'), entry?.icon ?? DEFAULT_PORTRAIT);
    showGrade(item, GodOfWarData.getTemGrades(entry?.score ?? 0));
    // A row can be drawn again for another fighter, so the old handler with its uid has to go
    // first.
    item.offClick(this, this.showPlayer);
    if (entry?.playerUid) item.onClick(this, this.showPlayer, [entry.playerUid]);
  }

  private showPlayer(uid: number): void {
    openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid, fromKF: true });
  }
}
