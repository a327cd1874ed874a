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
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionBossData, type LegionBossRankInfo, type PlayerInjury } from '../LegionBossData';
import { LegionData } from '../LegionData';
import { updateLeginFlag } from '../legionNames';
import { BossRanking, LegionBossRankData } from './bossRecords';

const REACHED_TEXT = 601360;
const MEDALS = 3;

type Row = UiOf<'Legion/boss_rank_row'>;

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

  private get players(): PlayerInjury[] {
    return LegionBossData.PlayerInjuryRankInfo ?? [];
  }

  private get legions(): LegionBossRankInfo[] {
    return LegionBossData.BossRankinfoAr ?? [];
  }

  override onDisplay(record: LegionBossRankData): boolean {
    super.onDisplay(record);
    this.type = record.type;
    const { view, players, legions } = this;
    const ofPlayers = this.type === BossRanking.PLAYERS;
    const ownRow = view.getChild('com_infoMain');
    view.getChild('com_title').setPage('c_type', this.type);
    view.setPage('c_stae', ofPlayers && !players.length);
    view.getChild('lst_rank').numItems = ofPlayers ? players.length : numberSetting(Setting.BOSS_RANKING_PLACES);
    if (ofPlayers) {
      const at = players.findIndex(({ playerUid }) => playerUid === CharData.playerUid);
      const { charName: playerName, playerUid } = CharData;
      const photo = CharData.getHeadId;
      this.drawPlayer(ownRow, at, players[at] ?? { photo, playerName, playerUid, dayInjury: 0, weekInjury: 0 });
    } else {
      const at = legions.findIndex(({ fUid }) => fUid === LegionData.inst.legionID);
      this.drawLegion(ownRow, at, legions[at]);
      if (at < 0) this.drawOwnLegion(ownRow);
    }
    ownRow.setPage('rowType', 1);
    return true;
  }

  private drawPlace(row: Row, index: number): void {
    row.setPage('c_type', this.type);
    row.setPage('rowType', index % 2 ? 1 : 0);
    row.setPage('rank', index >= 0 && index < MEDALS ? index : MEDALS);
    row.getChild('text_rank').text = index < 0 ? '-' : index < MEDALS ? '' : String(index + 1);
  }

  private drawPlayer(row: Row, index: number, player: PlayerInjury): void {
    this.drawPlace(row, index);
    row.getChild('com_legion').visible = false;
    row.getChild('com_icon').getChild('lod_head').url = ResConfig.getHeroHeadUrl(player.photo);
    row.getChild('text_name').text = player.playerName;
    row.getChild('text_score').text = ComFunConfig.frameValue2(player.dayInjury);
    row.getChild('text_demege7d').text = ComFunConfig.frameValue2(player.weekInjury);
    fillRewards(row.getChild('lst_reward'), '');
  }

  private drawLegion(row: Row, index: number, legion: LegionBossRankInfo | undefined): void {
    this.drawPlace(row, index);
    const publicData = legion && LegionData.getLegionSimpleInfo(legion.fUid);
    const flag = row.getChild('com_legion');
    flag.visible = !!publicData;
    if (publicData) updateLeginFlag(flag, publicData.strFlagInfo, false, legion.fUid);
    row.getChild('text_name').text = legion
      ? ComFunConfig.getFormatName(publicData?.strIconName, legion.name)
      : TemplateReader.getLanguageById(Text.NONE_YET);
    row.getChild('text_demege7d').text = legion
      ? TemplateReader.getLanguageById2(
          REACHED_TEXT,
          legion.instId + 1,
          LegionBossData.BossMainInfo?.BInstanceData[legion.instId]?.name,
          `${legion.ratio}%`,
        )
      : '--';
    fillRewards(
      row.getChild('lst_reward'),
      index < 0 ? '' : TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_20, index + 1),
    );
  }

  /** Draws the player's legion without a place in the ranking, since it has not attacked a boss yet. */
  private drawOwnLegion(row: Row): void {
    const { legionFlagName, legionName, m_strFlagInfo, legionID } = LegionData.inst;
    row.getChild('text_name').text = ComFunConfig.getFormatName(legionFlagName, legionName);
    row.getChild('com_legion').visible = true;
    updateLeginFlag(row.getChild('com_legion'), m_strFlagInfo, false, legionID);
  }
}
