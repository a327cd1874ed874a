import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { showWinner } from '../../ui/widgets/rankingParts';
import { ownName } from '../boss/bossLines';
import { LEGEND_PRIZES, Legends, PLACES_SHOWN, SERVER_PRIZES } from '../godHeroRules';
import { drawOwnPrizePlace, drawPrizePlace, type PrizeEntry, type PrizeRow } from './prizePlace';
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

  /** The ranking that the server has sent last, with the names of players or servers. */
  private get entries(): PrizeEntry[] {
    const nameOf = ({ name, serverId }: GodHeroScore) =>
      this.ranksServers ? `[s${serverId}]${CrossServerLogic.inst.getServiceName(serverId)}` : name;
    return GodHeroRankings.GodHeroRank.map((entry) => ({
      name: nameOf(entry),
      score: entry.score,
      portrait: !this.ranksServers && entry.playerUid === CharData.playerUid ? 'own' : undefined,
    }));
  }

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
    showWinner(view.getChild('com_winner'), this.entries[0]);
    this.drawOwnPlace();
  }

  private drawPlace(index: number, row: PrizeRow): void {
    drawPrizePlace(row, index, this.entries, this.prizeOf(index + 1));
  }

  /** Draws the player's own rank or, in the ranking of the servers, that of his server. */
  private drawOwnPlace(): void {
    const { ranksServers } = this;
    const isOwn = ({ playerUid, serverId }: GodHeroScore) =>
      ranksServers ? serverId === CharData.m_nServerID : playerUid === CharData.playerUid;
    const rank = GodHeroRankings.GodHeroRank.slice(0, PLACES_SHOWN).findIndex(isOwn) + 1;
    const { name, score } = rank ? GodHeroRankings.GodHeroRank[rank - 1] : { name: ownName(), score: '--' };
    const own = ranksServers
      ? { name: CrossServerLogic.inst.getServiceName(CharData.m_nServerID), score }
      : { name, score, portrait: 'own' };
    drawOwnPrizePlace(this.view.getChild('com_own'), rank, own, rank ? this.prizeOf(rank) : '');
  }
}
