import { Container, Rectangle } from 'pixi.js';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { listen, type PointerInfo } from '../engine/Input';
import { BossState, WorldBossData } from '../events/WorldBossData';
import { NodeInput } from '../engine/NodeInput';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import type { Trail } from '../ui/widgets/TeamAni';
import { CityData } from '../worldmap/CityData';
import { rankIconOf } from '../worldmap/offices/officeRules';
import { directionOf, Figure, sortByDepth } from './Figure';
import type { Point } from './grid';
import { MarchingClass, MarchStatus } from './MarchingClass';
import { RMap_ResTeamUILayer } from './RMap_ResTeamUILayer';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { BOSS_KEY, FightKind, MarchKind } from './rules';
import { isInFog, TeamDrag } from './TeamDrag';
import { TeamMoveData } from './TeamMoveData';
import { direction } from './ways';

// Draws a march on a field map: its hero with soldiers around him, and labels above and below them. `RMap_TeamLayer`
// calls `setTeamData` when the march comes into view or has changed, and `ShowMoveUpData` in each frame. When the march
// has left the view, `HideMoveUpData` frees this object for another march.

const BOSS_LEAVES_TEXT = 918013;
/** Duration of the animation in which the boss strikes back after he has lost health. */
const BOSS_STRIKE_SECONDS = 1;
/** Values of `zIndex` among the figures of a march. */
const ABOVE_FIGURES = 999;
const BEHIND_FIGURES = -999;
const ON_GROUND = -9999;
/** Index of the sparks among the effects of a moving hero. The other effect is a trail. */
const SPARKS = 0;
/** Tips that the player's own stationary teams show in turn. */
const HelpTmArr: Partial<Record<MarchStatus, TextId[]>> = {
  [MarchStatus.STATIONED]: [800292, 800293],
  [MarchStatus.AMBUSHES]: [800294],
  [MarchStatus.COLLECTS]: [800295],
};
const HERO_SIZE = 1.8;
const SOLDIER_SIZE = 1.4;
/** Size of the boss in relation to a hero. */
const BOSS_SIZE = 1.8;
/** Height of the tent that a stationary team has on the treasure map, in map pixels. */
const TENT_HEIGHT = 60;
/** `y` of the middle of the labels, which is at the feet of the hero. */
const FEET_Y = 150;
/** Labels above the figure: distance from the top of the figure to the upper edge of the label, in map pixels. */
const LOWER_LABELS = { lod_hp: 16, com_star: 40, lod_status: 66, lod_cart: 92 } as const;
const UPPER_LABELS = { text_bosshp: 48, text_bossname: 80, icon_attack: 62 } as const;
/** A soldier within this many pixels of his place looks in the same direction as his hero. */
const PLACE_TOLERANCE = 15;
/** Where a march fights, relative to its hero: opponents stand at the same point of the map. */
const PLACE_OF_FIGHT: Point = { x: 0, y: 0 };
const RUN = BattleConfig.UNIT_BEHAVIOR_RUN;
const STAND = BattleConfig.UNIT_BEHAVIOR_STAND;
const FIGHT = BattleConfig.UNIT_BEHAVIOR_ATTACK;
/** Game frames per animation frame. */
const FRAMES_PER_PICTURE = 4;
/** Frames between two updates of the labels. */
const FRAMES_PER_LABEL_UPDATE = 12;
/** Opacity that an enemy march loses per frame when it hides. */
const FADE_PER_FRAME = 0.02;
/** Colour of a march's name, and the name of the same colour in pictures. */
const COLOURS = {
  own: { ofName: '#ffe7b0', ofPictures: 'yellow' },
  allied: { ofName: '#9fd0ff', ofPictures: 'blue' },
  enemy: { ofName: '#ffb3a4', ofPictures: 'red' },
};
/** Soldiers that are drawn if the march has no heroes in its record. */
const DEFAULT_TROOP = 101;
/**
 * Kinds of fights in which the attack mark does not appear: attacks from an ambush, and two kinds that the server does
 * not send.
 */
const UNMARKED_FIGHTS = [-5, 1, FightKind.FROM_AMBUSH];

/** Pages of the controller `c_Status`, which shows the status of the march. */
enum StatusPage {
  MOVING,
  STATIONED,
  AMBUSH,
  COLLECTING,
  FOLLOWED_STILL,
  FOLLOWED,
  ATTACKING,
  BEATEN,
  FROM_AMBUSH,
}

/** A march that moves has no icon. */
const NO_ICON = StatusPage.MOVING;

/** Pages of the controller `c_protection`. */
enum Protection {
  NONE,
  BANNER,
  /** Truce between the servers of a season: no teams can be attacked. */
  TRUCE,
}

function newShadow(): UiObject {
  const shadow = UiPackage.create('Resource', 'shadow')!;
  shadow.setPivot(0.5, 0.5, true);
  shadow.node.zIndex = ON_GROUND;
  return shadow;
}

/** A march on the map: its hero, soldiers and labels. The object is reused for other marches. */
export class RMap_TeamObj {
  MarchDartData!: MarchingClass;
  /** All pictures of the march except its labels. */
  readonly figures = new Container({ sortableChildren: true });
  private readonly people = new Container({ sortableChildren: true });
  private readonly HeroSpr = new Figure();
  private readonly ArmySprArr = Array.from({ length: MarchingClass.ARMY_NUM_MAX }, (_, i) => new Figure(i * 3));
  private readonly view = UiPackage.createComponent('Resource/MarchingTeamObj')!;
  private readonly m_comMarchingUP = this.view.getChild('com_MarchingUp');
  private readonly m_comMarchingUN1 = this.view.getChild('com_MarchingUn1');
  private readonly m_comMarchingUN2 = this.view.getChild('com_MarchingUn2');
  private readonly m_comMarchingUN3 = this.view.getChild('com_MarchingUn3');
  private readonly parts = [
    this.view,
    this.m_comMarchingUP,
    this.m_comMarchingUN1,
    this.m_comMarchingUN2,
    this.m_comMarchingUN3,
  ];
  private readonly drag = new TeamDrag(this);
  private readonly shadows = [this.HeroSpr, ...this.ArmySprArr].map((figure) => ({ figure, shadow: newShadow() }));
  /** Effects of a moving hero: sparks above him (`SPARKS`), and a trail behind him. */
  private readonly trails: (Trail | null)[] = [null, null];
  private HelpTmIdx = 0;
  /**
   * `struckAt`: server time of the boss's last counterattack. `health`: the boss's health when last shown; 0 while he
   * is out of view.
   */
  private struckAt = 0;
  private health = 0;
  private isNamed = true;
  private frame = Math.floor(Math.random() * FRAMES_PER_LABEL_UPDATE);

  constructor() {
    this.figures.visible = false;
    this.HeroSpr.scale.set(HERO_SIZE);
    for (const soldier of this.ArmySprArr) soldier.scale.set(SOLDIER_SIZE);
    this.people.addChild(this.HeroSpr, ...this.ArmySprArr);
    this.figures.addChild(...this.shadows.map(({ shadow }) => shadow.node), this.people);
    NodeInput.of(this.figures).area = new Rectangle(-50, -105, 100, 130);
    listen(this.figures, 'click', this, this.ClickCall);
    listen(this.figures, 'down', this.drag, this.drag.mouseDown);
    const labels = RMap_ResTeamUILayer.inst;
    for (const part of this.parts) part.setPivot(0.5, 0.5, true);
    this.view.touchable = false;
    labels.TeamUNUI1.addChild(this.view);
    labels.TeamUPUI.addChild(this.m_comMarchingUP);
    labels.TeamUNUI1.addChild(this.m_comMarchingUN1);
    labels.TeamUNUI2.addChild(this.m_comMarchingUN2);
    labels.TeamUNUI3.addChild(this.m_comMarchingUN3);
  }

  get HeroUIdsStr(): string {
    return this.MarchDartData.heroUIdsStr;
  }

  /** Shows a march, or updates the figures after the march has changed. */
  setTeamData(march: MarchingClass): void {
    this.MarchDartData = march;
    this.setFigures(march);
    this.strikeBackIfHurt(march);
    this.showOwner(march);
    this.showBossTexts(march);
    this.showCart(march);
    this.ShowFrame();
    this.ShowHelp();
    // The labels may still show another march, because this object is reused: update them in the next frame.
    this.frame = FRAMES_PER_LABEL_UPDATE - 1;
  }

  /** The boss strikes back when he has lost health since he was last shown. */
  private strikeBackIfHurt(march: MarchingClass): void {
    const isBoss = march.marchingType === MarchKind.BOSS;
    const hasBossLostHealth = isBoss && march.HpPer < this.health;
    if (hasBossLostHealth) this.playAtk();
    this.health = isBoss ? march.HpPer : 0;
  }

  /** Shows the name and health of the boss. For all other marches, these texts are empty. */
  private showBossTexts(march: MarchingClass): void {
    const isBoss = march.marchingType === MarchKind.BOSS;
    this.m_comMarchingUP.getChild('text_bossname').text = isBoss ? march.playerName : '';
    this.m_comMarchingUP.getChild('text_bosshp').text = isBoss ? `${Math.ceil(march.HpPer)}%` : '';
    // These two texts of the component are not used.
    this.m_comMarchingUP.getChild('text_bosslv').text = this.m_comMarchingUP.getChild('text_des').text = '';
  }

  /** Shows the picture and the stars of an escort's cart. */
  private showCart(march: MarchingClass): void {
    const cart = march.marchingType === MarchKind.ESCORT ? cartOf(march) : undefined;
    const stars = cart ? march.escortQuality : 0;
    this.m_comMarchingUN1.getChild('com_star').setPage('c_star', stars);
    this.m_comMarchingUN1.getChild('lod_cart').url = cart ? ResConfig.getMainInterfaceRes(cart.picture) : '';
  }

  /** Sets the pictures of the hero and his soldiers. The player can choose others than those of the team. */
  private setFigures(march: MarchingClass): void {
    const { viewHeroID: chosenHero, heroViewId: leadingHero, viewArmyID: chosenTroop } = march;
    const isBoss = march.marchingType === MarchKind.BOSS;
    const isKingWar = !!march.MapType;
    const hero = chosenHero || leadingHero;
    const isAlly = march.IsSameLegionOrMy();
    this.HeroSpr.setUnit(String(hero), isAlly ? ResConfig.ANI_HERO : ResConfig.ANI_ENEMY);
    this.HeroSpr.scale.set(isBoss ? HERO_SIZE * BOSS_SIZE : HERO_SIZE);
    // Effects that the hero has while he moves (`showTrails`).
    march.tailingArr = ComFunConfig.getTailingByHeroId(hero).map(Number);
    const [leader] = march.heroSInfo;
    const troop = String(chosenTroop || leader?.armyid || DEFAULT_TROOP);
    const pictures = isAlly ? ResConfig.ANI_ARMY : ResConfig.ANI_ENEMY;
    for (const soldier of this.ArmySprArr) soldier.setUnit(troop, pictures);
    // In the king war a stationary team shows its hero instead of a tent.
    this.view.getChild('lod_Stationed').url = isKingWar ? '' : 'ui://Resource/tent';
  }

  /** Shows the name of the march in the colour of its side, the office of its owner, and how successful it is. */
  private showOwner(march: MarchingClass): void {
    const isBoss = march.marchingType === MarchKind.BOSS;
    const colour = colourOf(march);
    const name = this.m_comMarchingUP.getChild('text_name');
    name.text = isBoss ? '' : this.nameOf(march);
    name.color = colour.ofName;
    this.showOffice(isBoss ? 0 : march.playerID);
    // In the king war, marches that have defeated many others get a badge.
    const hasBadge = !!march.MapType && march.killMarchNum >= ResouMapData.killMarchStandard;
    this.m_comMarchingUN3.getChild('lod_beat').url = hasBadge ? `ui://Resource/icon_beat_${colour.ofPictures}` : '';
  }

  /**
   * Plays the counterattack of the boss after he has lost health, even if the player has turned off most effects
   * (`RMapEasyModel`).
   */
  private playAtk(): void {
    this.struckAt = CharData.time;
    const { playEffect } = ManageBasis.classes.BattleEffectPlay;
    playEffect(BattleConfig.EFF_BOSS_STRIKES, [this.figures, this.figures], 0, 0, 0, true, 0, null, false);
  }

  /** Shows or hides the name. `RMap_TeamLayer` hides names that would cover each other. */
  showName(isShown: boolean): void {
    const up = this.m_comMarchingUP;
    up.getChild('text_name').visible = isShown;
    up.getChild('text_cityofficer').visible = isShown;
    this.m_comMarchingUN1.getChild('lod_icon').visible = isShown;
    this.m_comMarchingUN3.getChild('lod_Name_bg').visible =
      isShown && this.MarchDartData.marchingType !== MarchKind.BOSS;
    const hasChanged = isShown !== this.isNamed;
    if (!hasChanged) return;
    this.isNamed = isShown;
    // The portrait frame beside the name appears and disappears with it.
    this.ShowFrame();
  }

  /** Shows the office that a player holds in a city, with its icon to the left of the text. */
  private showOffice(player: number): void {
    const office = CityData.inst.getOfficerInfo(player);
    const title = this.m_comMarchingUP.getChild('text_cityofficer');
    const icon = this.m_comMarchingUN1.getChild('lod_icon');
    title.text = office?.name ?? '';
    icon.url = office ? rankIconOf(office.cityPosUnit.iconStr) : '';
    icon.x = title.x + (title.width - title.textWidth) / 2 - icon.width - 4;
  }

  private nameOf(march: MarchingClass): string {
    if (march.marchingType !== MarchKind.ESCORT) return march.playerName;
    return cartOf(march)?.name ?? march.playerName;
  }

  /** Called in each frame: moves the hero, the soldiers and the labels to their current positions. */
  ShowMoveUpData(now: number, soldiers: readonly { agent: Point }[], isFollowed: boolean, isAimedAt: boolean): void {
    const march = this.MarchDartData;
    const isMoving = march.getMarchIsOperational();
    const isActive = isMoving || march.getMarchIsAtk();
    this.place(march);
    if (isActive) this.turn(this.opponentPosition(march) ?? march.EndPos);
    const picture = Math.floor(this.frame++ / FRAMES_PER_PICTURE);
    const behavior = this.behaviorAt(now);
    const isBoss = march.marchingType === MarchKind.BOSS;
    const showsTentInstead = !isActive && !isBoss && isOnTreasureMap(march);
    this.HeroSpr.visible = !showsTentInstead;
    this.HeroSpr.show(behavior, directionOf(march.CurrRotation), picture);
    this.showTrails(isMoving && !CharData.RMapEasyModel);
    this.moveSoldiers(soldiers, behavior, picture);
    sortByDepth(this.people);
    this.moveShadows();
    if (this.frame % FRAMES_PER_LABEL_UPDATE === 0) this.showState(now, isFollowed, isAimedAt);
  }

  /** Whether the figures fight, run or stand. The boss also fights for a moment after he has lost health. */
  private behaviorAt(now: number): number {
    const march = this.MarchDartData;
    const isBossStriking = now - this.struckAt < BOSS_STRIKE_SECONDS;
    if (march.getMarchIsAtk() || isBossStriking) return FIGHT;
    return march.getMarchIsOperational() ? RUN : STAND;
  }

  private moveShadows(): void {
    for (const { figure, shadow } of this.shadows) {
      shadow.visible = figure.visible;
      shadow.setXY(figure.x, figure.y);
      shadow.setScale(Math.abs(figure.scale.x), figure.scale.y);
    }
  }

  /**
   * Moves figures and labels to the position of the march. An enemy march that goes into hiding while it is in view
   * fades out. If it was out of view, it is invisible at once.
   */
  private place(march: MarchingClass): void {
    const { x, y } = march.CurrPos;
    const fadingAlpha = this.figures.visible ? Math.max(0, this.figures.alpha - FADE_PER_FRAME) : 0;
    const alpha = march.isUnseen() ? fadingAlpha : 1;
    this.figures.alpha = alpha;
    this.figures.visible = alpha > 0;
    this.figures.position.set(x, y);
    for (const part of this.parts) {
      part.visible = alpha > 0;
      part.alpha = alpha;
      part.setXY(x, y);
    }
  }

  /** Moves the soldiers to the positions at which the simulation of the crowd (`Crowd`) has them. */
  private moveSoldiers(simulated: readonly { agent: Point }[], behavior: number, frame: number): void {
    const march = this.MarchDartData;
    const isFighting = march.getMarchIsAtk();
    const isMoving = march.getMarchIsOperational();
    this.ArmySprArr.forEach((soldier, i) => {
      const agent = simulated[i]?.agent;
      soldier.visible = !!agent && (isMoving || isFighting);
      if (!agent || !soldier.visible) return;
      // Relative to the hero.
      const x = agent.x - march.CurrPos.x;
      const y = agent.y - march.CurrPos.y;
      soldier.position.set(x, y);
      const angle = isFighting ? direction({ x, y }, PLACE_OF_FIGHT) : marchingAngle(march, i, { x, y });
      soldier.show(behavior, directionOf(angle), frame);
    });
  }

  /** Shows or hides the effects that some heroes have while they move: sparks above the hero, and a trail behind him. */
  private showTrails(isShown: boolean): void {
    const { tailingArr: effects, CurrRotation } = this.MarchDartData;
    this.trails.forEach((previousTrail, slot) => {
      const trail = this.changeTrail(previousTrail, isShown ? effects[slot] || 0 : 0);
      this.trails[slot] = trail;
      if (!trail) return;
      if (slot === SPARKS) trail.zIndex = ABOVE_FIGURES;
      else {
        trail.zIndex = BEHIND_FIGURES;
        trail.angle = CurrRotation;
      }
    });
  }

  /** Returns the trail for an effect: the previous trail if it has this effect. `effect`: 0 for no trail. */
  private changeTrail(previous: Trail | null, effect: number): Trail | null {
    const isSameEffect = Number(previous?.effid ?? 0) === effect;
    if (isSameEffect) return previous;
    previous?.recover();
    if (!effect) return null;
    const parents = [this.figures, this.figures];
    // At the position of the hero (x, y and height are 0). `false`: plays until `recover` is called.
    return ManageBasis.classes.BattleEffectPlay.playRmapEffect(effect, parents, 0, 0, 0, false);
  }

  /** Position of the march's opponent in the current fight; null without a fight. The hero looks in that direction. */
  private opponentPosition(march: MarchingClass): Point | null {
    if (!march.attackHeroUidStr || !march.getMarchIsAtk()) return null;
    return ResouMapData.getMarchingDataByUid(march.attackHeroUidStr)?.CurrPos ?? null;
  }

  /** Turns the hero and the formation of his soldiers towards a point. */
  private turn(to: Point): void {
    const march = this.MarchDartData;
    const isAtPoint = to.x === march.CurrPos.x && to.y === march.CurrPos.y;
    if (isAtPoint) return;
    const angle = direction(march.CurrPos, to);
    const hasFormation = march.ArmyLocalPosArr.length > 0;
    if (angle === march.CurrRotation && hasFormation) return;
    march.CurrRotation = angle;
    march.ArmyPosSpin();
  }

  /** Updates the labels: status, protection, selection and health. */
  private showState(now: number, isFollowed: boolean, isAimedAt: boolean): void {
    const march = this.MarchDartData;
    const statusPage = pageOf(march, isFollowed);
    const isMarked = isAimedAt || isSelectedTeam(march);
    const hasAttackMark = isAttackMarked(march);
    const protection = protectionOf(march, now);
    const isAutomatic = march.IsMy() && !!PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.autoInfo.autoState;
    for (const part of this.parts) {
      part.setPage('c_Status', statusPage);
      part.setPage('c_attack', hasAttackMark);
      part.setPage('c_protection', protection);
      part.setPage('c_state', isMarked);
      part.setPage('c_auto', isAutomatic);
    }
    const hasStatusIcon = march.getMarchIsStationed() || march.HpPer <= 0;
    if (hasStatusIcon) this.showStatusIcon(march);
    const health = this.m_comMarchingUN1.getChild('lod_hp');
    health.value = march.HpPer;
    health.visible = march.HpPer < 100 || hasAttackMark;
    this.showBossTime(march, now);
    this.placeLabelsAboveFigure();
  }

  /** Moves health, status and the like above the head of the hero, or above the tent. Heroes differ in height. */
  private placeLabelsAboveFigure(): void {
    const top = FEET_Y - (this.HeroSpr.visible ? this.HeroSpr.heightAboveFeet : TENT_HEIGHT);
    for (const [name, distance] of entriesOf(LOWER_LABELS)) this.m_comMarchingUN1.getChild(name).y = top - distance;
    for (const [name, distance] of entriesOf(UPPER_LABELS)) this.m_comMarchingUP.getChild(name).y = top - distance;
  }

  private showStatusIcon(march: MarchingClass): void {
    const { camp, status } = ResouMapData.getRMapMarchingURL(march);
    this.m_comMarchingUN1.getChild('lod_camp').url = camp;
    this.m_comMarchingUN1.getChild('lod_status').url = status;
  }

  /** Shows how long the boss stays. For all other marches, this text is empty. */
  private showBossTime(march: MarchingClass, now: number): void {
    const isBoss = march.marchingType === MarchKind.BOSS;
    const isFightingBoss = isBoss && WorldBossData.inst.worldBossStatuInfo.state === BossState.FIGHTS;
    const text = isFightingBoss ? timeOfBossText(march.estimateTime - now) : '';
    this.m_comMarchingUP.getChild('text_bosstime').text = text;
  }

  /** The march has left the view. This object can now show another one. */
  HideMoveUpData(): void {
    this.showTrails(false);
    this.figures.visible = false;
    this.health = 0;
    for (const part of this.parts) part.visible = false;
  }

  /**
   * Shows a tip above the player's own stationary team, unless the player has turned tips off. `next`: another tip than
   * before.
   */
  ShowHelp(next = false): void {
    const bubble = this.m_comMarchingUN2.getChild('lod_help');
    const tips = tipsFor(this.MarchDartData);
    const areTipsOn = CharData.RMapBubble !== '1' && !CharData.RMapEasyModel;
    bubble.visible = tips.length > 0 && areTipsOn;
    if (next) this.HelpTmIdx++;
    if (bubble.visible) bubble.title = TemplateReader.getLanguageById(tips[this.HelpTmIdx % tips.length]);
  }

  /** Shows the portrait frame of the march's owner. By a setting, the player can hide the frames of other players. */
  ShowFrame(): void {
    const { playerAvatar } = this.MarchDartData;
    const frame = this.m_comMarchingUN2.getChild('com_frame');
    const isWanted = this.isNamed && (this.MarchDartData.IsMy() || CharData.HideHeadFrame !== '1');
    frame.visible = isWanted && playerAvatar > 0 && !CharData.RMapEasyModel;
    if (frame.visible) PlayerHeadFrameLogic.updateFrameUI(frame, playerAvatar);
  }

  // Taps on the march

  /**
   * The player taps the march. In the king war, a tap on an enemy sends the selected team against him. On the treasure
   * map, a tap on a stationary enemy opens the window of his cell. All other taps open the window of the march. Taps
   * are ignored while the window of a cell is open, and on marches in the fog of the king war.
   */
  private ClickCall(info: PointerInfo): void {
    info.stop();
    const march = this.MarchDartData;
    const isCellWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_FIELD_INFO);
    if (isCellWindowOpen || isInFog(march)) return;
    const target = march.IsSameLegionOrMy() ? null : targetOfTapOn(march);
    if (target) ResouMapLogic.MarchingTeamMove(target);
    else this.ShowTeamInfo();
  }

  /**
   * Shows the march after a tap: the view follows a moving march, and the window of a stationary march opens. On the
   * treasure map, a stationary march of another player has no window: the window of its cell opens instead.
   */
  ShowTeamInfo(): void {
    const march = this.MarchDartData;
    const { heroUIdsStr } = march;
    const isStill = march.status === MarchStatus.STATIONED || march.status === MarchStatus.AMBUSHES;
    if (!isStill) {
      ResouMapData.TiledResInt?.MapMarchingJump(heroUIdsStr);
      return;
    }
    const isKingWar = !!march.MapType;
    const hasWindow = isKingWar || march.IsMy() || march.marchingType === MarchKind.BOSS;
    if (!hasWindow) {
      ResouMapLogic.sendGetSpaceInfo(march.aimsData.point);
      return;
    }
    openPanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, { heroUIdsStr });
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  dispose(): void {
    this.drag.deleteTeamDrag();
    for (const trail of this.trails) trail?.recover();
    for (const part of this.parts) part.dispose();
    this.figures.destroy({ children: true });
  }
}

const entriesOf = <Name extends string>(distances: Record<Name, number>) =>
  Object.entries(distances) as [name: Name, distance: number][];

const isOnTreasureMap = ({ MapType }: MarchingClass): boolean => !MapType;

/** What the player means by a tap on an enemy: the march itself, its cell, or only its window (null). */
function targetOfTapOn(enemy: MarchingClass): TeamMoveData | null {
  if (!isOnTreasureMap(enemy)) return new TeamMoveData({ aimsHeroUidStr: enemy.heroUIdsStr });
  const isOnCell = enemy.status === MarchStatus.COLLECTS || enemy.status === MarchStatus.STATIONED;
  if (!isOnCell || enemy.marchingType === MarchKind.BOSS) return null;
  const { x: aimsX, y: aimsY } = enemy.aimsData.point;
  return new TeamMoveData({ aimsX, aimsY });
}

const cartOf = ({ escortQuality }: MarchingClass) =>
  TemplateReader.getTemplateById(TemplateReader.EXPRESS, escortQuality);

const timeOfBossText = (seconds: number): string =>
  TemplateReader.getLanguageById2(BOSS_LEAVES_TEXT, ComFunConfig.frameTime(Math.max(0, seconds)));

function colourOf(march: MarchingClass): { ofName: string; ofPictures: string } {
  if (march.IsMy()) return COLOURS.own;
  return march.IsSameLegion() ? COLOURS.allied : COLOURS.enemy;
}

/**
 * The angle at which soldier number `i` of a march looks while he does not fight. `position`: relative to his hero. In
 * his place he looks in the same direction as the hero. Outside, he looks at his place, because he walks there.
 */
function marchingAngle(march: MarchingClass, i: number, position: Point): number {
  const place = march.ArmyLocalPosArr[i];
  const isInPlace =
    Math.abs(place.x - position.x) < PLACE_TOLERANCE && Math.abs(place.y - position.y) < PLACE_TOLERANCE;
  return isInPlace ? march.CurrRotation : direction(position, place);
}

/** Texts of the tips that fit the player's own team. */
function tipsFor(march: MarchingClass) {
  // In the king war `COLLECTS` means that a team occupies the element on its cell, so the tips about gathering resources
  // do not fit.
  const isKingWar = !!march.MapType;
  const isOccupying = isKingWar && march.status === MarchStatus.COLLECTS;
  return (march.IsMy() && !isOccupying && HelpTmArr[march.status]) || [];
}

/** The status that the labels of a march show. While the view follows the march (`isFollowed`), they show only that. */
function pageOf(march: MarchingClass, isFollowed: boolean): StatusPage {
  const { status } = march;
  if (march.marchingType === MarchKind.BOSS) return NO_ICON;
  if (isFollowed) {
    const isStill = status === MarchStatus.STATIONED || status === MarchStatus.AMBUSHES;
    return isStill ? StatusPage.FOLLOWED_STILL : StatusPage.FOLLOWED;
  }
  if (march.getMarchIsAtk()) {
    const isOurAmbush = march.battleType[0] === FightKind.FROM_AMBUSH && march.IsSameLegionOrMy();
    return isOurAmbush ? StatusPage.FROM_AMBUSH : StatusPage.ATTACKING;
  }
  const isOnTheWay = march.getMarchIsOperational();
  const hasHealth = march.HpPer > 0;
  if (isOnTheWay) return hasHealth ? StatusPage.MOVING : StatusPage.BEATEN;
  if (status === MarchStatus.STATIONED) return StatusPage.STATIONED;
  if (status === MarchStatus.AMBUSHES) return StatusPage.AMBUSH;
  // The only other marches gather something.
  return StatusPage.COLLECTING;
}

/** Whether the next order of the player is for this march. */
function isSelectedTeam({ groupUid, heroUIdsStr }: MarchingClass): boolean {
  const { CurrTeamUid: selectedTeam } = ResouMapData;
  return !!selectedTeam && (selectedTeam === groupUid || selectedTeam === heroUIdsStr);
}

/** Whether a mark shows that a march is attacking. The boss never has it, and hunts only have it against the boss. */
function isAttackMarked(march: MarchingClass): boolean {
  const isBoss = march.marchingType === MarchKind.BOSS;
  if (!march.getMarchIsAtk() || isBoss) return false;
  const [fight] = march.battleType;
  const isHuntWithoutBoss = fight === FightKind.HUNT && march.attackHeroUidStr !== BOSS_KEY;
  return !UNMARKED_FIGHTS.includes(fight) && !isHuntWithoutBoss;
}

function protectionOf({ marchingType, protectiveTime }: MarchingClass, now: number): Protection {
  const hasTruce = marchingType === MarchKind.TEAM && CrossServerLogic.inst.IsCrossTruce();
  if (hasTruce) return Protection.TRUCE;
  return protectiveTime > now ? Protection.BANNER : Protection.NONE;
}
