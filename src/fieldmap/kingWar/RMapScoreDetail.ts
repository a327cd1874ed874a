import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import type { ScoreInfo } from '../ScoreInfo';
import { Family, MyFactionUid } from '../sides';
import type { RMapScoreDetailData } from './RMapScoreDetailData';

const LAST_WAR = 1;
const TITLE_TEXTS = { now: 802201, stage: 802202, end: 802203, last: 802204 } as const;

/** Id of the title, which says of which war and of which moment the points are. */
function titleOf(record: RMapScoreDetailData | null): TextId {
  if (record?.showType === LAST_WAR) return TITLE_TEXTS.last;
  if (!record?.isRst) return TITLE_TEXTS.now;
  return record.isEnd ? TITLE_TEXTS.end : TITLE_TEXTS.stage;
}

/**
 * Window with the points that the players have won in a king war, by kind of achievement. The list at the side has the
 * sides of the war, legions or servers (`drawFaction`). A tap on one shows its players (`drawPlayer`).
 *
 * The points are those of the current war, or of the previous one, which are requested first.
 */
export class RMapScoreDetail extends QF_Window<'Resource/RMapScoreDetail'> {
  private showsPreviousWar = false;
  /** The listed sides, and the listed players of the selected side. */
  private factions: ScoreInfo[] = [];
  private players: ScoreInfo[] = [];
  /** Uid of the selected side. */
  private selectedFaction = 0;
  private readonly list = this.view.getChild('lst_faction');

  constructor() {
    super('Resource/RMapScoreDetail');
    this.list.setRenderer(this, this.drawFaction);
    this.list.on('clickitem', this, () => {
      this.selectedFaction = this.factions[this.list.selectedIndex]?.factionUid ?? 0;
      this.showPlayers();
      this.view.getChild('lst_player').scrollToView(0);
    });
    this.view.getChild('lst_player').setVirtual();
    this.view.getChild('lst_player').setRenderer(this, this.drawPlayer);
  }

  /** Shows the points of the current or the previous war, beginning with the player's side. */
  override onDisplay(record: RMapScoreDetailData | null = null): boolean {
    super.onDisplay(record);
    this.showsPreviousWar = record?.showType === LAST_WAR;
    this.setTitle({ nLanguageID: titleOf(record) });
    this.selectedFaction = MyFactionUid(this.variant);
    if (this.showsPreviousWar) {
      GameEventManager.on(GameEventType.DYNASTY_HISSCORE_UPDATE, this, this.update);
      ResouMapLogic.sendGetFactionKingHisScore(Family.KING_WAR);
    } else GameEventManager.onMsg(Proto.API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.update);
    this.update();
    return true;
  }

  /**
   * Map variant whose scores are shown. The window can also be opened without a king war map, for scores of earlier
   * wars.
   */
  private get variant(): number {
    return ResouMapData.TiledResInt?.MapType || 1;
  }

  /**
   * Number of the past war whose points are shown, from 1. `ScoreHisArr` has one entry for each past war, and the last
   * one is shown. 0 for the current war, or if there was no war yet.
   */
  private get pastWar(): number {
    return this.showsPreviousWar ? ResouMapData.ScoreHisArr.length : 0;
  }

  /** The sides of the shown war, highest points first. Empty if there was no war yet. */
  private findFactions(): ScoreInfo[] {
    if (!this.showsPreviousWar) return ResouMapData.getFactionScoreInfoArr(this.variant);
    const allGroups = true;
    return this.pastWar ? ResouMapData.getFactionScoreInfoArr(this.variant, this.pastWar, allGroups) : [];
  }

  /** Lists the sides of the war by their points. The selected side stays selected. */
  private update(): void {
    const { list } = this;
    const factions = this.findFactions();
    this.factions = factions;
    this.view.setPage('c_type', !factions.length);
    list.numItems = factions.length;
    const selectedRow = factions.findIndex(({ factionUid }) => factionUid === this.selectedFaction);
    // If the selected side is not listed, selects the first one.
    const row = Math.max(0, selectedRow);
    list.selectedIndex = factions.length ? row : -1;
    this.selectedFaction = factions[row]?.factionUid ?? 0;
    this.showPlayers();
  }

  private showPlayers(): void {
    const playersByFaction = this.pastWar ? ResouMapData.ScoreHisArr[this.pastWar - 1] : ResouMapData.ScoreInfoMap;
    this.players = [...(playersByFaction?.get(this.selectedFaction)?.values() ?? [])].sort(
      (a, b) => b.ownScore - a.ownScore || a.scoreTime - b.scoreTime,
    );
    this.view.getChild('lst_player').numItems = this.players.length;
    this.view.setPage('c_players', this.players.length > 0);
  }

  /** Draws a side of the war, a legion or a server, with its points. */
  private drawFaction(index: number, item: UiOf<'Resource/RMapScoreDetail.lst_faction_item'>): void {
    const { factionUid, ownScore } = this.factions[index];
    // In a season (a contest of four servers), the sides are servers.
    const isSeason = CrossServerLogic.inst.isCrossService();
    const legion = isSeason ? null : LegionData.getLegionSimpleInfo(factionUid);
    const medal = item.getChild('com_rank');
    medal.setPage('c_rank', medalPage(index + 1));
    medal.text = String(index + 1);
    item.setPage('c_own', factionUid === MyFactionUid(this.variant));
    item.getChild('title').text = legion
      ? ComFunConfig.getFormatName(legion.strIconName, legion.strName)
      : CrossServerLogic.inst.getServiceName(factionUid);
    item.getChild('text_score').text = ComFunConfig.frameValue2(ownScore);
  }

  /** Draws a player with his points for each kind of achievement. */
  private drawPlayer(index: number, item: UiOf<'Resource/RMapScoreDetail.lst_player_item'>): void {
    const player = this.players[index];
    item.setPage('c_bg', index % 2);
    item.setPage('c_own', player.playerUid === CharData.playerUid);
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_name').text = player.playerName;
    const points = {
      text_grail: player.holyGrailScore,
      text_battle: player.battleScore,
      text_collect: player.collectScore,
      text_hunter: player.hunterScore,
      text_box: player.boxNum,
      text_total: player.ownScore,
    };
    for (const [name, value] of Object.entries(points) as [keyof typeof points, number][])
      item.getChild(name).text = ComFunConfig.frameValue2(value);
  }
}
