import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BossState, WorldBossData } from '../../events/WorldBossData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { CityData } from '../../worldmap/CityData';
import { rankIconOf } from '../../worldmap/offices/officerRank';
import { fitBackground } from '../elements/elementLabels';
import type { Point } from '../grid';
import type { MarchingClass } from './MarchingClass';
import { RMap_ResTeamUILayer } from '../RMap_ResTeamUILayer';
import { ResouMapData } from '../ResouMapData';
import { MarchKind, MarchStatus } from '../rules';
import { isAttackMarked, protectionOf, statusPageOf } from './teamStatus';

// The labels above and below the figures of a march on a field map: name, office, health, status and others. They consist
// of several parts in separate layers, so that a picture never covers a text.
//
// `setMarch` shows who the march is: its name, office, portrait frame and tips. `update` shows how it is doing: its status,
// health and protection, and the ring around its feet. It runs in the next frame, and then several times a second.

const BOSS_LEAVES_TEXT = 918013;
/** Tips that the player's own stationary teams show in turn. */
const HelpTmArr: Partial<Record<MarchStatus, TextId[]>> = {
  [MarchStatus.STATIONED]: [800292, 800293],
  [MarchStatus.AMBUSHES]: [800294],
  [MarchStatus.COLLECTS]: [800295],
};
/** `y` of the middle of the labels, which is at the feet of the hero. */
const FEET_Y = 150;
/** Labels above the figure: distance from the top of the figure to the upper edge of the label, in map pixels. */
const ICON_DISTANCES = { lod_hp: 16, com_star: 40, lod_status: 56, img_status: 68, lod_cart: 92 } as const;
const TEXT_DISTANCES = { text_bosshp: 48, text_bossname: 80, icon_attack: 62 } as const;
/** Width of the background of a name beside the text, on both sides together. */
const NAME_MARGIN = 32;
/** Colour of a march's name, and the name of the same colour in pictures. */
const COLOURS = {
  own: { ofName: '#ffe7b0', ofPictures: 'yellow' },
  allied: { ofName: '#9fd0ff', ofPictures: 'blue' },
  enemy: { ofName: '#ffb3a4', ofPictures: 'red' },
};

/** Labels of a march. */
export class TeamLabels {
  private readonly view = UiPackage.createComponent('Resource/MarchingTeamObj')!;
  /** `texts`: the name of the march, the office of its owner, and what only the boss has. */
  private readonly m_comMarchingUP = this.view.getChild('com_MarchingUp');
  /** `icons`, and the health bar. */
  private readonly m_comMarchingUN1 = this.view.getChild('com_MarchingUn1');
  /** `frameAndTip`: the portrait frame and the tips. */
  private readonly m_comMarchingUN2 = this.view.getChild('com_MarchingUn2');
  /** `backgrounds`: that of the name, and the badge for many victories. */
  private readonly m_comMarchingUN3 = this.view.getChild('com_MarchingUn3');
  /** Tent of a stationary team. The player can tap and drag it like the figures of the team. */
  readonly tent = this.view.getChild('lod_Stationed');
  /** Ring in the colour of the march's side. */
  private readonly camp = this.m_comMarchingUN1.getChild('lod_camp');
  private readonly parts = [
    this.view,
    this.m_comMarchingUP,
    this.m_comMarchingUN1,
    this.m_comMarchingUN2,
    this.m_comMarchingUN3,
  ];
  private march!: MarchingClass;
  /**
   * Counts the tips that have been shown, because the team shows its tips in turn. The first one appears some seconds
   * after the map has opened, so that the player can first read the hint at the menu.
   */
  private HelpTmIdx = 0;
  /** Whether the name is visible, and with it the portrait frame. Set by `showName`. */
  private isNameShown = true;

  /** `ground`: layer below the figures of all marches, for the tent and the rings around the feet. */
  constructor(ground: UiComponent) {
    for (const part of this.parts) part.setPivot(0.5, 0.5, true);
    ground.addChild(this.view);
    this.view.addChildAt(this.camp, 0);
    const layers = RMap_ResTeamUILayer.inst;
    layers.TeamUPUI.addChild(this.m_comMarchingUP);
    layers.TeamUNUI1.addChild(this.m_comMarchingUN1);
    layers.TeamUNUI2.addChild(this.m_comMarchingUN2);
    layers.TeamUNUI3.addChild(this.m_comMarchingUN3);
  }

  /** Shows a march, or updates its name and portrait after it has changed. */
  setMarch(march: MarchingClass): void {
    this.march = march;
    const { m_comMarchingUP: texts, m_comMarchingUN1: icons, m_comMarchingUN3: backgrounds } = this;
    const isKingWar = !!march.MapType;
    const isBoss = march.marchingType === MarchKind.BOSS;
    const isEscort = march.marchingType === MarchKind.ESCORT;
    // In the king war a stationary team has no tent.
    this.tent.url = isKingWar ? '' : 'ui://Resource/tent';

    // An escort shows its cart (the goods that it transports) instead of the name of its owner.
    const cart = isEscort ? TemplateReader.getTemplateById(TemplateReader.EXPRESS, march.escortQuality) : undefined;
    icons.getChild('com_star').setPage('c_star', cart ? march.escortQuality : 0);
    icons.getChild('lod_cart').url = cart ? ResConfig.getMainInterfaceRes(cart.picture) : '';
    const colour = colourOf(march);
    const name = texts.getChild('text_name');
    name.text = isBoss ? '' : (cart?.name ?? march.playerName);
    name.color = colour.ofName;
    this.placeAroundName();
    this.showOffice(isBoss ? 0 : march.playerID);
    // In the king war, marches that have defeated many others get a badge.
    const hasBadge = isKingWar && march.killMarchNum >= ResouMapData.killMarchStandard;
    backgrounds.getChild('lod_beat').url = hasBadge ? `ui://Resource/icon_beat_${colour.ofPictures}` : '';

    // Only the boss has these texts.
    texts.getChild('text_bossname').text = isBoss ? march.playerName : '';
    texts.getChild('text_bosshp').text = isBoss ? `${Math.ceil(march.HpPer)}%` : '';
    // These two texts of the component are not used.
    texts.getChild('text_bosslv').text = texts.getChild('text_des').text = '';

    this.ShowFrame();
    this.ShowHelp();
  }

  /** Fits the background of the name to the text, and places the portrait frame and the badges beside it. */
  private placeAroundName(): void {
    const { m_comMarchingUP: texts, m_comMarchingUN2: frameAndTip, m_comMarchingUN3: backgrounds } = this;
    const background = backgrounds.getChild('lod_Name_bg');
    fitBackground(background, texts.getChild('text_name').textWidth + NAME_MARGIN);
    const right = background.x + background.width;
    frameAndTip.getChild('com_frame').x = background.x - 40;
    backgrounds.getChild('lod_beat').x = right - 2;
    texts.getChild('icon_auto').x = right + 2;
  }

  /** Shows the office that a player holds in a city, with its icon to the left of the text. */
  private showOffice(player: number): void {
    const { m_comMarchingUP: texts, m_comMarchingUN1: icons } = this;
    const office = CityData.inst.getOfficerInfo(player);
    const title = texts.getChild('text_cityofficer');
    const icon = icons.getChild('lod_icon');
    title.text = office?.name ?? '';
    icon.url = office ? rankIconOf(office.cityPosUnit.iconStr) : '';
    icon.x = title.x + (title.width - title.textWidth) / 2 - icon.width - 4;
  }

  /**
   * Shows the portrait frame of the march's owner beside the name, if the name is visible. By a setting, the player can hide
   * the frames of other players.
   */
  private ShowFrame(): void {
    const { march, m_comMarchingUN2: frameAndTip } = this;
    const frame = frameAndTip.getChild('com_frame');
    const isWanted = march.IsMy() || CharData.HideHeadFrame !== '1';
    frame.visible = this.isNameShown && isWanted && march.playerAvatar > 0 && !CharData.RMapEasyModel;
    if (frame.visible) PlayerHeadFrameLogic.updateFrameUI(frame, march.playerAvatar);
  }

  /**
   * Shows a tip above the player's own stationary team, unless the player has turned tips off. `next`: another tip than
   * before.
   */
  ShowHelp(next = false): void {
    const { march, m_comMarchingUN2: frameAndTip } = this;
    // In the king war `COLLECTS` means that a team occupies the element on its cell, so the tips about gathering resources
    // do not fit.
    const isOccupying = !!march.MapType && march.status === MarchStatus.COLLECTS;
    const tips = (march.IsMy() && !isOccupying && HelpTmArr[march.status]) || [];
    const areTipsOn = CharData.RMapBubble !== '1' && !CharData.RMapEasyModel;
    const bubble = frameAndTip.getChild('lod_help');
    if (next) this.HelpTmIdx++;
    bubble.visible = tips.length > 0 && areTipsOn && this.HelpTmIdx > 0;
    if (bubble.visible) bubble.title = TemplateReader.getLanguageById(tips[(this.HelpTmIdx - 1) % tips.length]);
  }

  /** Shows or hides the name. `RMap_TeamLayer` hides names that would cover each other. */
  showName(isShown: boolean): void {
    const { m_comMarchingUP: texts, m_comMarchingUN1: icons, m_comMarchingUN3: backgrounds } = this;
    texts.getChild('text_name').visible = isShown;
    texts.getChild('text_cityofficer').visible = isShown;
    icons.getChild('lod_icon').visible = isShown;
    backgrounds.getChild('lod_Name_bg').visible = isShown && this.march.marchingType !== MarchKind.BOSS;
    const hasChanged = isShown !== this.isNameShown;
    this.isNameShown = isShown;
    if (hasChanged) this.ShowFrame();
  }

  /** Moves the labels to a point of the map. */
  place({ x, y }: Point, alpha: number): void {
    for (const part of this.parts) {
      part.visible = alpha > 0;
      part.alpha = alpha;
      part.setXY(x, y);
    }
  }

  /** Shows status, protection, selection and health. `figureHeight`: height of the hero. */
  update(now: number, isFollowed: boolean, isAimedAt: boolean, figureHeight: number): void {
    const { march, m_comMarchingUP: texts, m_comMarchingUN1: icons } = this;
    const { CurrTeamUid: selectedTeam } = ResouMapData;
    const isSelected = !!selectedTeam && [march.groupUid, march.heroUIdsStr].includes(selectedTeam);
    const isAutomatic = march.IsMy() && !!PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.autoInfo.autoState;
    const statusPage = statusPageOf(march, isFollowed);
    const hasAttackMark = isAttackMarked(march);
    const protection = protectionOf(march, now);
    for (const part of this.parts) {
      part.setPage('c_Status', statusPage);
      part.setPage('c_attack', hasAttackMark);
      part.setPage('c_protection', protection);
      part.setPage('c_state', isAimedAt || isSelected);
      part.setPage('c_auto', isAutomatic);
    }

    // Stationary and defeated marches have an icon for their status. Only hurt or attacked marches show their health.
    const hasStatusIcon = march.getMarchIsStationed() || march.HpPer <= 0;
    if (hasStatusIcon) {
      const { camp, status } = ResouMapData.getRMapMarchingURL(march);
      this.camp.url = camp;
      icons.getChild('lod_status').url = status;
    }
    const health = icons.getChild('lod_hp');
    health.value = march.HpPer;
    health.visible = march.HpPer < 100 || hasAttackMark;

    // How long the boss stays. For all other marches, this text is empty.
    const isBoss = march.marchingType === MarchKind.BOSS;
    const isFightingBoss = isBoss && WorldBossData.inst.worldBossStatuInfo.state === BossState.FIGHTS;
    const remainingTime = ComFunConfig.frameTime(Math.max(0, march.estimateTime - now));
    texts.getChild('text_bosstime').text = isFightingBoss
      ? TemplateReader.getLanguageById2(BOSS_LEAVES_TEXT, remainingTime)
      : '';

    // Health, status and the like are above the head of the hero.
    const top = FEET_Y - figureHeight;
    for (const [name, distance] of entriesOf(ICON_DISTANCES)) icons.getChild(name).y = top - distance;
    for (const [name, distance] of entriesOf(TEXT_DISTANCES)) texts.getChild(name).y = top - distance;
  }

  /** Called when the march has left the view. */
  hide(): void {
    for (const part of this.parts) part.visible = false;
  }

  dispose(): void {
    for (const part of this.parts) part.dispose();
  }
}

const entriesOf = <Name extends string>(distances: Record<Name, number>) =>
  Object.entries(distances) as [name: Name, distance: number][];

function colourOf(march: MarchingClass): { ofName: string; ofPictures: string } {
  if (march.IsMy()) return COLOURS.own;
  return march.IsSameLegion() ? COLOURS.allied : COLOURS.enemy;
}
