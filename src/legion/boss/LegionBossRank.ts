import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { dimFreeRank, drawPlaceLook, showWinner } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionBossData, type LegionBossRankInfo, type PlayerInjury } from '../LegionBossData';
import { LegionData } from '../LegionData';
import { IN_WINDOW, updateLeginFlag } from '../legionNames';
import { BossRanking, LegionBossRankData } from './bossRecords';

const REACHED_TEXT = 601360;

type Row = UiOf<'Legion/boss_rank_row'>;

/** Pages of the controller `rowType`. */
enum Background {
  LIGHT,
  DARK,
}

/** The boss that a legion fights, and the health that it has lost, such as "No. 3 The Toll Robber 40%". */
function progressOf({ instId: boss, ratio }: LegionBossRankInfo): string {
  const name = LegionBossData.BossMainInfo?.BInstanceData[boss]?.name;
  return TemplateReader.getLanguageById2(REACHED_TEXT, boss + 1, name, `${ratio}%`);
}

/** Ranking of the players by damage, or of the legions by progress. */
export class LegionBossRank extends QF_Window<'Legion/com_rankLegion'> {
  private type = BossRanking.PLAYERS;

  constructor() {
    super('Legion/com_rankLegion');
    const list = this.view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, (index: number, row: Row) =>
      this.type === BossRanking.PLAYERS
        ? this.drawPlayer(row, index, this.players[index])
        : this.drawLegion(row, index, this.legions[index]),
    );
  }

  /** Shows the ranking, with the player or his legion once more below it. */
  override onDisplay(record: LegionBossRankData): boolean {
    super.onDisplay(record);
    this.type = record.type;
    const { view, players } = this;
    const isOfPlayers = this.type === BossRanking.PLAYERS;
    view.getChild('com_title').setPage('c_type', this.type);
    const hasNoPlayers = isOfPlayers && !players.length;
    view.setPage('c_stae', hasNoPlayers);
    view.getChild('lst_rank').numItems = isOfPlayers ? players.length : numberSetting(Setting.BOSS_RANKING_PLACES);
    const ownRow = view.getChild('com_infoMain');
    if (isOfPlayers) this.drawOwnPlace(ownRow);
    else this.drawOwnLegion(ownRow);
    showWinner(view.getChild('com_winner'), isOfPlayers ? this.bestPlayer() : this.bestLegion());
    return true;
  }

  private bestPlayer() {
    const [player] = this.players;
    if (!player) return null;
    const { playerName: name, photo, weekInjury } = player;
    return { name, score: ComFunConfig.frameValue2(weekInjury), portrait: String(photo) };
  }

  private bestLegion() {
    const [legion] = this.legions;
    if (!legion) return null;
    const publicData = LegionData.getLegionSimpleInfo(legion.fUid);
    const name = ComFunConfig.getFormatName(publicData?.strIconName, legion.name);
    return { name, score: progressOf(legion), flag: publicData?.strFlagInfo };
  }

  /** Draws the player's own place. Without an attack, he has no place and no damage. */
  private drawOwnPlace(row: Row): void {
    const { players } = this;
    const index = players.findIndex(({ playerUid }) => playerUid === CharData.playerUid);
    const { charName: playerName, playerUid } = CharData;
    const photo = CharData.getHeadId;
    this.drawPlayer(row, index, players[index] ?? { photo, playerName, playerUid, dayInjury: 0, weekInjury: 0 });
  }

  /** Draws the background and the rank of a row. An `index` of -1 means no place. */
  private drawPlace(row: Row, index: number, isHeld: boolean, isOwn: boolean): void {
    const rank = index + 1;
    row.setPage('c_type', this.type);
    const isOwnRow = row === this.view.getChild('com_infoMain');
    const place = row.getChild('com_place');
    drawPlaceLook(place, { rank, isHeld, isOwn, isOwnRow });
    // In the ranking of players, the damage of the week is in the place of the note that a player is not ranked.
    place.getChild('text_note').visible = this.type !== BossRanking.PLAYERS;
    row.setPage('rowType', index % 2 ? Background.DARK : Background.LIGHT);
    row.setPage('rank', medalPage(rank));
    row.getChild('text_rank').text = rank ? String(rank) : '-';
  }

  private drawPlayer(row: Row, index: number, player: PlayerInjury): void {
    this.drawPlace(row, index, true, player.playerUid === CharData.playerUid);
    row.getChild('com_legion').visible = false;
    row.getChild('com_icon').getChild('lod_head').url = ResConfig.getHeroHeadUrl(player.photo);
    row.getChild('text_name').text = player.playerName;
    row.getChild('text_score').text = ComFunConfig.frameValue2(player.dayInjury);
    row.getChild('text_demege7d').text = ComFunConfig.frameValue2(player.weekInjury);
    fillRewards(row.getChild('lst_reward'), '');
  }

  /**
   * Draws a place in the ranking of legions: the legion, the boss that it has reached, and the reward for this place.
   * An `index` of -1 means no place.
   */
  private drawLegion(row: Row, index: number, legion: LegionBossRankInfo | undefined): void {
    this.drawPlace(row, index, !!legion, legion?.fUid === LegionData.inst.legionID);
    const publicData = legion && LegionData.getLegionSimpleInfo(legion.fUid);
    const flag = row.getChild('com_legion');
    flag.visible = !!publicData;
    if (publicData) updateLeginFlag(flag, publicData.strFlagInfo, IN_WINDOW, legion.fUid);
    row.getChild('text_name').text = legion
      ? ComFunConfig.getFormatName(publicData?.strIconName, legion.name)
      : TemplateReader.getLanguageById(Text.NONE_YET);
    dimFreeRank(row.getChild('text_name'), index < this.legions.length);
    row.getChild('text_demege7d').text = legion ? progressOf(legion) : '--';
    dimFreeRank(row.getChild('text_demege7d'), index < this.legions.length);
    const hasPlace = index >= 0;
    const reward = hasPlace ? TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_20, index + 1) : '';
    fillRewards(row.getChild('lst_reward'), reward);
  }

  /** Draws the player's legion with its place in the ranking, if it has one. */
  private drawOwnLegion(row: Row): void {
    const { legions } = this;
    const { legionFlagName, legionName, m_strFlagInfo, legionID } = LegionData.inst;
    const index = legions.findIndex(({ fUid }) => fUid === legionID);
    this.drawLegion(row, index, legions[index]);
    if (index >= 0) return;
    // The legion has not attacked a boss yet: show it without a place.
    row.getChild('text_name').text = ComFunConfig.getFormatName(legionFlagName, legionName);
    row.getChild('com_legion').visible = true;
    updateLeginFlag(row.getChild('com_legion'), m_strFlagInfo, IN_WINDOW, legionID);
  }

  private get players(): PlayerInjury[] {
    return LegionBossData.PlayerInjuryRankInfo ?? [];
  }

  private get legions(): LegionBossRankInfo[] {
    return LegionBossData.BossRankinfoAr ?? [];
  }
}
