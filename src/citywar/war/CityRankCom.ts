import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { NpcCounterattackLogic } from '../../events/NpcCounterattackLogic';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { decode, type Reply } from '../../proto/Proto';
import { medalPage } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CityData } from '../../worldmap/CityData';

type Ranking = Reply<'ProtoCityWar_CityWarAtkNpcRankReq'>;
type Entry = Ranking['rank'][number];
type Row = UiOf<'CityWar/rank_row'>;

/** Children of the view that the ranking needs. Both the war scene and the ranking's own window have these children. */
interface View {
  getChild(name: 'lst_rank'): UiList;
  getChild(name: 'com_player'): Row;
  setPage(name: 'c_type', page: number | boolean): void;
}

const KILLS_TEXT = 501135;
/** Rewards for the ranks. The counterattack has rewards of its own. */
const { RANK_AWARD_TYPE_27: USUAL_REWARDS, RANK_AWARD_TYPE_28: COUNTERATTACK_REWARDS } = GameDataConfig;

/** Whether the event runs in which computer players attack all cities, in several rounds. */
function isCounterattackRunning(): boolean {
  const { inst: counterattack } = NpcCounterattackLogic;
  return counterattack.isStart() && !counterattack.m_sInfo.isEnd;
}

/** Shows a player's portrait, and the badges of his VIP membership on the publishing platform. */
function showPortrait(row: Row, entry: Entry | undefined, isSelf: boolean): void {
  const portrait = row.getChild('btn_player');
  if (entry) PlayerHeadFrameLogic.showHeadOf(portrait, entry.icon);
  else if (isSelf) PlayerHeadFrameLogic.updateHead(portrait);
  ComFunConfig.updateBlueVipObj(row, entry?.kxBlue ?? '');
}

/** Ranking of players in an NPC attack on a city, by the number of beaten NPC groups, with the rewards. */
export class CityRankCom {
  data: Ranking | null = null;
  private awardType: number = USUAL_REWARDS;

  constructor(private readonly view: View) {
    const list = view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.onRenderRank);
  }

  static create(view: View): CityRankCom {
    return new CityRankCom(view);
  }

  /** Empties the ranking when a new attack begins. */
  beginAtk(): void {
    this.refresh(decode('ProtoCityWar.CityWarAtkNpcRankResp', new Uint8Array()));
  }

  /** Shows a ranking that the server has sent, and below it the player's own rank. */
  refresh(data: Ranking): void {
    this.data = data;
    const { view } = this;
    const isNpcArmyFighting = CityData.inst.isNpcAtkStart();
    view.setPage('c_type', !isNpcArmyFighting);
    this.awardType = isCounterattackRunning() ? COUNTERATTACK_REWARDS : USUAL_REWARDS;
    view.getChild('lst_rank').numItems = numberSetting(Setting.DEFENDERS_SHOWN);
    const isSelf = true;
    this.rankItem(view.getChild('com_player'), data.selfRank, data.ranking, isSelf);
  }

  private onRenderRank(index: number, row: Row): void {
    const entry = this.data?.rank[index];
    row.setPage('c_parity', (index + 1) % 2);
    this.rankItem(row, entry, index + 1, !!entry && Number(entry.playerUid) === CharData.playerUid);
  }

  /**
   * Draws a row of the ranking: a player with his kills, and the rewards of the rank. `entry` is missing for ranks that
   * nobody has reached yet, and for the player himself while he has no kills. `rank` is 0 without a rank.
   */
  rankItem(row: Row, entry: Entry | undefined, rank: number, isSelf = false): void {
    row.setPage('c_rank', medalPage(rank));
    for (const text of ['text_name', 'text_count', 'text_rank'] as const)
      row.getChild(text).color = isSelf ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_CREAM;
    row.getChild('text_rank').text = rank ? String(rank) : '-';
    const selfWithoutKills = { playerName: CharData.charName, killNum: 0 };
    const player = entry ?? (isSelf ? selfWithoutKills : null);
    row.setPage('c_none', !player);
    row.getChild('text_name').text = player?.playerName ?? '';
    row.getChild('text_count').text = player ? TemplateReader.getLanguageById2(KILLS_TEXT, player.killNum) : '';
    showPortrait(row, entry, isSelf);
    fillRewards(row.getChild('lst_item'), rank ? TemplateReader.getRankAward(this.awardType, rank) : '');
  }
}
