import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { type Defender, defenderOf, linesUp, placesOf, RESERVE, type Resonance, resonanceOf } from './towerRules';
import { type TowerTeam, readTeam, type WireTeam, newTeam, conditionOf } from './towerTeams';

export type TowerResult = Reply<'ProtoCampaign_CampaignBattleCallBackReq'>;

/**
 * Teams of all players in the tower, and the player's own. The tower has layers with several positions each; layer 1 is
 * the top. A team starts in the reserve below the tower, and takes the position of a team that it beats. A position
 * that no player holds has a defender of its own.
 *
 * `init` receives all teams, and `updateTeam` each team that changes while the player has the tower open.
 */
export class TowerData {
  private static _inst: TowerData | null = null;

  static get inst(): TowerData {
    return (TowerData._inst ??= new TowerData());
  }

  /** The player's own teams, in the tower and in the reserve. */
  selfTeam: TowerTeam[] = [];
  /**
   * The teams in the tower by layer and position, see `keyOf`. Those of the player are the same objects as in
   * `selfTeam`, so a change of their heroes shows in both.
   */
  mapHeroInfo = new Map<string, TowerTeam>();
  /** The ranking: the highest team of each player, the best first. */
  aryRank: TowerTeam[] = [];
  /** Result of the last fight, until it has been shown. */
  battleInfo: TowerResult | null = null;
  /** Start of the event, in server seconds. */
  startTime = 0;
  /** End of the event in server seconds; undefined until the server has sent it. */
  endTime: number | undefined = undefined;
  /** The best layer of this week; 0 before the first. Layer 1 is the top. */
  MaxLayer = 0;

  static get isStart(): boolean {
    const { startTime, endTime = 0 } = TowerData.inst;
    return CharData.time > startTime && CharData.time < endTime;
  }

  /** Replaces all teams by those that the server has sent. */
  init(reply: Reply<'ProtoCampaign_CampaignTowerForeverInfoReq'>): void {
    this.selfTeam = reply.ownTowerForeverObj.map(readTeam);
    const teamsOfOthers = reply.towerForeverObj
      .map(readTeam)
      .filter(({ playerUid }) => playerUid !== CharData.playerUid);

    const ownTeamsInTower = this.selfTeam.filter(({ layer }) => layer !== RESERVE);
    const teamsInTower = [...teamsOfOthers, ...ownTeamsInTower];
    this.mapHeroInfo = new Map(teamsInTower.map((team) => [keyOf(team.layer, team.position), team]));

    this.setWindow(reply);
    this.MaxLayer = reply.highPass;
  }

  /** Stores when the event begins and ends. */
  setWindow({ openTime, endTime }: { openTime: bigint; endTime: bigint }): void {
    this.startTime = num(openTime) / 1000;
    this.endTime = num(endTime) / 1000;
  }

  setRank(teams: readonly WireTeam[]): void {
    this.aryRank = teams.map(readTeam);
  }

  clearData(): void {
    Object.assign(this, new TowerData());
  }

  // Teams

  getTeamByIndex(index = 1): TowerTeam | undefined {
    return this.selfTeam.find((team) => team.index === index);
  }

  getfirstTeam(): TowerTeam | undefined {
    return [...this.selfTeam].sort((a, b) => a.index - b.index)[0];
  }

  /** Number of the team to which a hero belongs. */
  getGroupIdx(uid: number): number | undefined {
    return this.selfTeam.find(({ heroStr }) => heroStr.split(',').map(Number).includes(uid))?.index;
  }

  /** The player's teams that were moved while he was away. Each move is returned only once. */
  getChangeTeam(): TowerTeam[] {
    const moved = this.selfTeam.filter(({ beforeLayer, layer }) => beforeLayer > 0 && beforeLayer !== layer);
    const result = moved.map((team) => ({ ...team }));
    for (const team of moved) team.beforeLayer = 0;
    return result;
  }

  /** Updates a team that has moved or has new heroes while the player has the tower open. */
  updateTeam(wire: WireTeam): void {
    // The player sees the move himself: `getChangeTeam` must not report it.
    const team = { ...readTeam(wire), beforeLayer: 0 };
    const { playerUid, index, layer, position } = team;
    const isInTower = layer !== RESERVE;

    for (const [oldPosition, other] of this.mapHeroInfo)
      if (other.playerUid === playerUid && other.index === index) this.mapHeroInfo.delete(oldPosition);
    if (isInTower) this.mapHeroInfo.set(keyOf(layer, position), team);

    const isOwn = playerUid === CharData.playerUid;
    const ownPlace = this.selfTeam.findIndex((own) => own.index === index);
    if (!isOwn || ownPlace < 0) return;
    this.selfTeam[ownPlace] = team;
    const isRecord = !this.MaxLayer || layer < this.MaxLayer;
    if (isInTower && isRecord) this.MaxLayer = layer;
  }

  /**
   * Stores the heroes that the server has accepted for one of the player's teams. `heroStr` holds their uids. The team
   * keeps its position.
   */
  updateHeroInfo(index: number, heroStr: string): void {
    const heroes = heroStr.split(',').flatMap((uid) => HeroData.getHeroByUid(Number(uid)) ?? []);
    const team = this.getTeamByIndex(index) ?? newTeam({ index });
    Object.assign(team, {
      heroStr,
      playerUid: CharData.playerUid,
      name: CharData.charName,
      brief: LegionData.getLegionSimpleInfo(LegionData.inst.m_nID)?.strIconName ?? '',
      level: CharData.lv,
      first: heroes[0]?.id ?? 0,
      power: HeroData.getTeamPower(heroes),
      heroInfo: heroes.map(({ id, lv, itArmy, star, potential }) => ({
        id,
        level: lv,
        soldierId: itArmy || 0,
        star,
        heroQuality: potential,
      })),
    });
    if (!this.selfTeam.includes(team)) this.selfTeam.push(team);
  }

  // Positions

  get lowestLayer(): number {
    return TemplateReader.getTemplateArray(TemplateReader.TOWER_FOREVER).length;
  }

  /** Layer of the leading player; 0 while nobody is in the tower. */
  getMaxPlayerLayer(): number {
    return this.aryRank[0]?.layer ?? 0;
  }

  /** The team at a position: a player's, or else the tower's own defender. */
  getEnemyInfo(layer: number, position: number): TowerTeam | Defender | null {
    return this.mapHeroInfo.get(keyOf(layer, position)) ?? defenderOf(rowOf(layer), position);
  }

  /**
   * The player's teams that can attack a position. Of his teams in the reserve, only `readyTeam` can attack, and only
   * the lowest layer.
   */
  attackersOf(layer: number, position: number, readyTeam: TowerTeam | null): TowerTeam[] {
    const positions = placesOf(rowOf(layer));
    return this.selfTeam.filter((team) => {
      if (team.layer === RESERVE) return team.index === readyTeam?.index && layer === this.lowestLayer;
      const isLayerBelow = team.layer === layer + 1;
      const lines = isLayerBelow ? linesUp(placesOf(rowOf(team.layer)), positions) : [];
      return lines.some(({ from, to }) => from === team.position && to === position);
    });
  }

  /** How many teams of a layer have each condition. The more teams share one, the higher the layer's bonus for it. */
  getResonateBuff(layer: number): Resonance[] {
    const conditions = Array.from({ length: placesOf(rowOf(layer)) }, (_, i) =>
      conditionOf(this.getEnemyInfo(layer, i + 1)!),
    );
    return resonanceOf(conditions);
  }
}

const rowOf = (layer: number) => TemplateReader.getTemplateById(TemplateReader.TOWER_FOREVER, layer);

/** Key of a position in the tower: "3_1" is the first position of layer 3. */
const keyOf = (layer: number, position: number) => `${layer}_${position}`;
