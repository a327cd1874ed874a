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

/** Ranking of players in an NPC attack on a city, by the number of beaten NPC groups, with the rewards. */
export class CityRankCom {
  data: Ranking | null = null;
  private awardType: number = GameDataConfig.RANK_AWARD_TYPE_27;

  constructor(private readonly view: View) {
    const list = view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.onRenderRank);
  }

  static create(view: View): CityRankCom {
    return new CityRankCom(view);
  }

  beginAtk(): void {
    this.refresh(decode('ProtoCityWar.CityWarAtkNpcRankResp', new Uint8Array()));
  }

  refresh(data: Ranking): void {
    this.data = data;
    const { view } = this;
    view.setPage('c_type', CityData.inst.isNpcAtkStart() ? 0 : 1);
    const { inst } = NpcCounterattackLogic;
    this.awardType =
      inst.isStart() && !inst.m_sInfo.isEnd ? GameDataConfig.RANK_AWARD_TYPE_28 : GameDataConfig.RANK_AWARD_TYPE_27;
    view.getChild('lst_rank').numItems = numberSetting(Setting.DEFENDERS_SHOWN);
    this.rankItem(view.getChild('com_player'), data.selfRank, data.ranking, true);
  }

  private onRenderRank(index: number, row: Row): void {
    const entry = this.data?.rank[index];
    row.setPage('c_parity', (index + 1) % 2);
    this.rankItem(row, entry, index + 1, !!entry && Number(entry.playerUid) === CharData.playerUid);
  }

  rankItem(row: Row, entry: Entry | undefined, rank: number, isSelf = false): void {
    row.setPage('c_rank', medalPage(rank));
    const [name, count, place] = (['text_name', 'text_count', 'text_rank'] as const).map((child) =>
      row.getChild(child),
    );
    for (const text of [name, count, place])
      text.color = isSelf ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_CREAM;
    place.text = rank ? String(rank) : '-';
    row.setPage('c_none', entry || isSelf ? 0 : 1);
    const kills = (killNum: number) => TemplateReader.getLanguageById2(KILLS_TEXT, killNum);
    name.text = entry?.playerName ?? (isSelf ? CharData.charName : '');
    count.text = entry || isSelf ? kills(entry?.killNum ?? 0) : '';
    if (entry) PlayerHeadFrameLogic.showHeadOf(row.getChild('btn_player'), entry.icon);
    else if (isSelf) PlayerHeadFrameLogic.updateHead(row.getChild('btn_player'));
    ComFunConfig.updateBlueVipObj(row, entry?.kxBlue ?? '');
    fillRewards(row.getChild('lst_item'), rank ? TemplateReader.getRankAward(this.awardType, rank) : '');
  }
}
