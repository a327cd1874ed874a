import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ownName } from '../boss/bossLines';
import { LEGEND_PRIZES, Legends, PLACES_SHOWN, SERVER_PRIZES } from '../godHeroRules';
import { drawPrizePlace, drawUnranked, type PrizeRow } from './prizePlace';
import { GodHeroRankings, type GodHeroScore } from '../GodHeroRankings';

const { API } = Proto;
const SERVERS_IN_SEASON = 4;
const SERVER_TITLE_TEXT = 1106049;
const SCORE_TITLE_TEXT = 105216;
const REWARDS_TITLE_TEXT = 105215;
enum Tab {
  PLAYERS,
  SERVERS,
}

/** Ranking of the fight against legendary heroes. In the weekly event, servers are ranked too. */
export class GodHeroRank extends QF_Window<'Common/Win_godheroRank'> {
  constructor() {
    super('Common/Win_godheroRank');
    const tabs = this.view.getChild('list_tab');
    tabs.on('clickitem', this, () => GodHeroRankings.sendGodHeroRankReq(Legends.WEEKLY, tabs.selectedIndex));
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

  private get ranksServers(): boolean {
    return (
      GodHeroRankings.GodHeroRankType === Legends.WEEKLY && this.view.getChild('list_tab').selectedIndex > Tab.PLAYERS
    );
  }

  /** Reward for a rank. Players and servers have different rewards, and so do the two hunts. */
  private prizeOf(place: number): string {
    const type = GodHeroRankings.GodHeroRankType === Legends.WEEKLY ? Legends.WEEKLY : Legends.MISSION;
    return TemplateReader.getRankAward(this.ranksServers ? SERVER_PRIZES : LEGEND_PRIZES[type], place);
  }

  private nameOf = ({ name, serverId }: GodHeroScore): string =>
    this.ranksServers ? `[s${serverId}]${CrossServerLogic.inst.getServiceName(serverId)}` : name;

  /** Shows the ranking that the server has sent last, with the player's own rank or that of his server below it. */
  private update(): void {
    const { view } = this;
    view.setPage('c_type', GodHeroRankings.GodHeroRankType === Legends.WEEKLY);
    const titles: TextId[] = [
      Text.RANK,
      this.ranksServers ? SERVER_TITLE_TEXT : Text.NAME,
      SCORE_TITLE_TEXT,
      REWARDS_TITLE_TEXT,
    ];
    const titleRow = view.getChild('com_title');
    for (const column of [0, 1, 2, 3] as const)
      titleRow.getChild(`text_title_${column}`).text = TemplateReader.getLanguageById(titles[column]);
    view.getChild('lst_content').numItems = this.ranksServers ? SERVERS_IN_SEASON : PLACES_SHOWN;
    this.drawOwnPlace();
  }

  private drawPlace(index: number, row: PrizeRow): void {
    const entry = GodHeroRankings.GodHeroRank[index];
    drawPrizePlace(row, index, entry && { name: this.nameOf(entry), score: entry.score }, this.prizeOf(index + 1));
  }

  /** Draws the player's own rank or, in the ranking of the servers, that of his server. */
  private drawOwnPlace(): void {
    const row = this.view.getChild('com_own');
    const isOwn = ({ playerUid, serverId }: GodHeroScore) =>
      this.ranksServers ? serverId === CharData.m_nServerID : playerUid === CharData.playerUid;
    const ownIndex = GodHeroRankings.GodHeroRank.slice(0, PLACES_SHOWN).findIndex(isOwn);
    const ownServer = CrossServerLogic.inst.getServiceName(CharData.m_nServerID);
    if (ownIndex < 0) {
      drawUnranked(row, this.ranksServers ? ownServer : ownName());
      return;
    }
    const { name, score } = GodHeroRankings.GodHeroRank[ownIndex];
    const rank = ownIndex + 1;
    drawPrizePlace(row, ownIndex, { name: this.ranksServers ? ownServer : name, score }, this.prizeOf(rank));
  }
}
