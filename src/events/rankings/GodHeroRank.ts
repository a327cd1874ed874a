import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ownName } from '../boss/bossLines';
import { GodHeroLogic, type GodHeroScore } from '../GodHeroLogic';
import { LEGEND_PRIZES, Legends, PLACES_SHOWN, SERVER_PRIZES } from '../godHeroRules';
import { drawPrizePlace, drawUnranked, type PrizeRow } from './prizePlace';

const { API } = Proto;
const SERVERS = 4;
const SERVER_TEXT = 1106049;
const SCORE_TEXT = 105216;
const REWARDS_TEXT = 105215;
enum Tab {
  PLAYERS,
  SERVERS,
}

/** Ranking of the fight against legendary heroes. In the weekly event, servers are ranked too. */
export class GodHeroRank extends QF_Window<'Common/Win_godheroRank'> {
  constructor() {
    super('Common/Win_godheroRank');
    const tabs = this.view.getChild('list_tab');
    tabs.on('clickitem', this, () => GodHeroLogic.sendGodHeroRankReq(Legends.WEEKLY, tabs.selectedIndex));
    const list = this.view.getChild('lst_content');
    list.setVirtual();
    list.setRenderer(this, this.drawPlace);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('list_tab').selectedIndex = Tab.PLAYERS;
    GameEventManager.onMsg(API.ProtoGodHero_TreasureGodHeroRankReq, this, this.update);
    this.update();
    return true;
  }

  private get isOfServers(): boolean {
    return GodHeroLogic.GodHeroRankType === Legends.WEEKLY && this.view.getChild('list_tab').selectedIndex > 0;
  }

  private prizeOf(place: number): string {
    const type = GodHeroLogic.GodHeroRankType === Legends.WEEKLY ? Legends.WEEKLY : Legends.MISSION;
    return TemplateReader.getRankAward(this.isOfServers ? SERVER_PRIZES : LEGEND_PRIZES[type], place);
  }

  private nameOf = ({ name, serverId }: GodHeroScore): string =>
    this.isOfServers ? `[s${serverId}]${CrossServerLogic.inst.getServiceName(serverId)}` : name;

  private update(): void {
    const { view } = this;
    view.setPage('c_type', GodHeroLogic.GodHeroRankType === Legends.WEEKLY);
    const titles: TextId[] = [Text.RANK, this.isOfServers ? SERVER_TEXT : Text.NAME, SCORE_TEXT, REWARDS_TEXT];
    const head = view.getChild('com_title');
    for (const i of [0, 1, 2, 3] as const)
      head.getChild(`text_title_${i}`).text = TemplateReader.getLanguageById(titles[i]);
    view.getChild('lst_content').numItems = this.isOfServers ? SERVERS : PLACES_SHOWN;
    this.drawOwn();
  }

  private drawPlace(index: number, row: PrizeRow): void {
    const entry = GodHeroLogic.GodHeroRank[index];
    drawPrizePlace(row, index, entry && { name: this.nameOf(entry), score: entry.score }, this.prizeOf(index + 1));
  }

  private drawOwn(): void {
    const row = this.view.getChild('com_own');
    const place = GodHeroLogic.GodHeroRank.slice(0, PLACES_SHOWN).findIndex(({ playerUid, serverId }) =>
      this.isOfServers ? serverId === CharData.m_nServerID : playerUid === CharData.playerUid,
    );
    const server = CrossServerLogic.inst.getServiceName(CharData.m_nServerID);
    if (place >= 0) {
      const { name, score } = GodHeroLogic.GodHeroRank[place];
      drawPrizePlace(row, place, { name: this.isOfServers ? server : name, score }, this.prizeOf(place + 1));
    } else drawUnranked(row, this.isOfServers ? server : ownName());
  }
}
