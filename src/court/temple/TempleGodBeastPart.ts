import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { showBeast } from '../../ui/widgets/showBeast';
import { BeastEvolution } from './BeastEvolution';
import { BeastStars } from './BeastStars';
import { beastRow, hasNoBeast, skillIds, stepRow, listedBeasts } from './beasts';
import { drawSkill } from './lines';

const { API } = Proto;
const POINTS_TEXT = 703071;
const RIDE_TEXT = 302002;
const RIDING_TEXT = 302003;
const OPENS_AT_TIER_TEXT = 701028;
/** Pages of the controller `c_active` of a skill. */
enum Skill {
  LEARNED,
  LOCKED = 2,
}
/** Pages of the list of tabs. */
enum Tab {
  EVOLUTION,
  STARS,
}

/**
 * The god beasts. Two arrows leaf through the player's beasts, and he rides one of them. The page shows the skills of
 * the shown beast. Below them are two tabs: the evolution that all beasts share (`BeastEvolution`), and the stars of
 * the shown beast (`BeastStars`).
 *
 * `setData` draws everything, and `drawShownBeast` only what belongs to the shown beast. Both end with
 * `updateDotsAndStars`, which is also called alone when something small has changed.
 */
export class TempleGodBeastPart extends Page<'Temple/TempleGodBeastPart'> {
  /** Tier of the common evolution that unlocks each skill: index 1 has the tier of the first skill. */
  private readonly _SkillActivationLv: number[] = [];
  private readonly evolution = new BeastEvolution(this.view);
  private readonly stars = new BeastStars(this.view, this);
  /** Ids of the beasts through which the player can leaf. */
  private _ArrHorseShow: number[] = [];
  /** Position of the shown beast in `_ArrHorseShow`. `beastId` returns its id. */
  private _CurShowHorseIdx = 0;
  /** Id of the beast that the player rode when the page was last drawn. */
  private _OldSelId = 0;
  /** Ids of the shown beast's skills. */
  private m_arySkill: string[] = [];

  constructor() {
    super('Temple/TempleGodBeastPart');
    for (const { sknum, lv } of TemplateReader.getTemplateArray(TemplateReader.HORSELV))
      this._SkillActivationLv[sknum] ??= lv;
    const { view } = this;
    view.getChild('btn_Left').onClick(this, () => this.changeBeast(-1));
    view.getChild('btn_Right').onClick(this, () => this.changeBeast(1));
    view.getChild('lst_skillnew').setRenderer(this, this.drawSkillItem);
    view.getChild('lst_type').on('clickitem', this, this.changeTab);
    view.getChild('btn_Variety_ltx').onClick(this, () => PlayerLogic.sendChangeMount(this.beastId));
    for (const name of ['btn_Illustration_ltx', 'btn_wake'] as const)
      view.getChild(name).onClick(this, () => openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION));
  }

  /** Id of the shown beast. */
  get beastId(): number {
    return this._ArrHorseShow[this._CurShowHorseIdx] ?? 0;
  }

  /** Draws the page, and scrolls to the first skill that the player can raise. */
  override onDisplay(): boolean {
    super.onDisplay();
    // Lets `setData` show the ridden beast first.
    this._OldSelId = 0;
    const immediate = true;
    this.setData(immediate);
    const firstRaisableSkill = this.m_arySkill.findIndex((_id, i) => this.canRaiseSkill(i));
    if (this.m_arySkill.length) this.view.getChild('lst_skillnew').scrollToView(Math.max(firstRaisableSkill, 0));
    GameEventManager.onMsg(API.ProtoPlayer_PlayerActiveMountReq, this, () => this.setData());
    GameEventManager.onMsg(API.ProtoPlayer_PlayerMountUpStarReq, this, this.updateDotsAndStars);
    return true;
  }

  protected override belongingsChanged(): void {
    this.evolution.drawCost();
    this.view.getChild('lst_skillnew').refreshVirtualList();
    this.updateDotsAndStars();
  }

  override onHide(): void {
    super.onHide();
    this.evolution.stop();
    timer.clearAll(this);
    GameEventManager.event(GameEventType.GODBEAST_REDPOINT_UPDATE);
  }

  /**
   * Draws the page when it opens, and after an evolution step, a new beast or a change of the ridden one. New
   * experience and attributes are animated unless `immediate` is true.
   */
  setData(immediate = false): void {
    this.updateBeasts();
    this.evolution.update(this._ArrHorseShow, immediate);
    this.drawShownBeast();
  }

  /** Updates the beasts to leaf through. The shown beast stays, unless the player has begun to ride another one. */
  private updateBeasts(): void {
    const { beastId: shownId } = this;
    const { Sel: riddenId } = CharData.mount;
    const ridesOtherBeast = riddenId !== this._OldSelId;
    this._OldSelId = riddenId;
    this._ArrHorseShow = this.beastsToLeafThrough();
    const idToShow = ridesOtherBeast && this._ArrHorseShow.includes(riddenId) ? riddenId : shownId;
    this._CurShowHorseIdx = Math.max(0, this._ArrHorseShow.indexOf(idToShow));
  }

  /** Ids of the player's beasts. If he has none yet, only the one that he can activate first. */
  private beastsToLeafThrough(): number[] {
    if (!hasNoBeast()) return [...CharData.mount.Act].sort((a, b) => a - b);
    return listedBeasts()
      .slice(0, 1)
      .map(({ id }) => id);
  }

  // Selecting and drawing the shown beast

  /** Shows a beast that was selected in another window. */
  MoveHorseID(id: number): void {
    const index = this._ArrHorseShow.indexOf(id);
    if (index >= 0) this._CurShowHorseIdx = index;
    this.drawShownBeast();
  }

  /** Shows the previous (-1) or the next (1) beast. */
  private changeBeast(by: -1 | 1): void {
    if (this._ArrHorseShow[this._CurShowHorseIdx + by]) this._CurShowHorseIdx += by;
    this.drawShownBeast();
  }

  private drawShownBeast(): void {
    const { view } = this;
    view.getChild('btn_Left').visible = this._CurShowHorseIdx > 0;
    view.getChild('btn_Right').visible = this._CurShowHorseIdx < this._ArrHorseShow.length - 1;
    this.drawRideButton();
    const beast = beastRow(this.beastId);
    if (beast) this.drawBeast(beast);
    this.updateDotsAndStars();
  }

  /** The player can ride each of his beasts, but only one at a time. */
  private drawRideButton(): void {
    const { view } = this;
    const isRidden = this.beastId === CharData.mount.Sel;
    const canRide = !isRidden && !hasNoBeast();
    const button = view.getChild('btn_Variety_ltx');
    button.visible = button.enabled = view.getChild('ani_btn').visible = canRide;
    button.title = TemplateReader.getLanguageById(isRidden ? RIDING_TEXT : RIDE_TEXT);
  }

  /** Points of a beast, with those that the player's evolution step gives to every beast. */
  private pointsOf(beast: RowOf<'Horse'>): number {
    const evolutionStep = stepRow(CharData.mount.Idx || 1);
    return beast.horse_pt + (evolutionStep?.horse_pt ?? 0);
  }

  /** Shows a beast with its skills and points. A beast that the player does not have yet is pale. */
  private drawBeast(beast: RowOf<'Horse'>): void {
    const { view } = this;
    this.m_arySkill = skillIds(beast);
    view.getChild('lst_skillnew').numItems = this.m_arySkill.length;
    // The two columns contain the scale and the offset of the picture on this page.
    showBeast(view.getChild('lod_icon'), beast, beast.tem_sc_xy, beast.tem_dev_xy);
    view.getChild('lod_icon').alpha = hasNoBeast() ? 0.5 : 1;
    view.getChild('text_horseName').text = beast.name;
    // The grade of the beast, from "B" to "SSS".
    ComFunConfig.getzZICON(view.getChild('lod_quality'), beast.quality);
    view.getChild('text_horse_pt').text = TemplateReader.getLanguageById2(POINTS_TEXT, this.pointsOf(beast));
  }

  /** The next level of a learned skill; undefined at the highest level. */
  private nextLevel(position: number) {
    const level = CharData.mount.SkillAry[position] ?? 0;
    return level ? TemplateReader.getTemplateById(TemplateReader.HORSESKILL, level + 1) : undefined;
  }

  private canRaiseSkill(position: number): boolean {
    return canPay(this.nextLevel(position)?.cost);
  }

  /** Draws a skill with its level, or with the tier that unlocks it. A tap opens the window that raises its level. */
  private drawSkillItem(position: number, item: UiOf<'Temple/beast_skill'>): void {
    const skillId = Number(this.m_arySkill[position]);
    const level = CharData.mount.SkillAry[position] ?? 0;
    const isHighestLevel = level > 0 && !this.nextLevel(position);
    drawSkill(item.getChild('slot'), skillId, level);
    item.setPage('c_active', level ? Skill.LEARNED : Skill.LOCKED);
    item.setPage('c_tips', isHighestLevel);
    item.getChild('txt_mask').text = TemplateReader.getLanguageById2(
      OPENS_AT_TIER_TEXT,
      this._SkillActivationLv[position + 1],
    );
    item.showRedPoint(this.canRaiseSkill(position));
    item.offAll(this);
    item.onClick(this, () => openPanel(PanelManageIdx.TEMPLE_GODBEASTSKILLUP, { site: position, skillId }));
  }

  openDetailSkill(): void {
    openPanel(PanelManageIdx.TEMPLE_GODBEASTSKILLPOP, {
      arySkill: this.m_arySkill,
      horseTemp: beastRow(this.beastId),
      actLv: this._SkillActivationLv,
      maxLv: TemplateReader.getTemplateArray(TemplateReader.HORSESKILL).at(-1)!.lv,
    });
  }

  // Tabs

  /** Shows the tab that the player has tapped. If the stars are not unlocked yet, the evolution stays selected. */
  private changeTab(): void {
    const tabs = this.view.getChild('lst_type');
    const { TEMPLE_GODBEAST_STAR: starsFunction } = FunctionManageIdx;
    if (tabs.selectedIndex === Tab.STARS && !FunctionManage.inst.IsOpen(starsFunction)) {
      tabs.selectedIndex = Tab.EVOLUTION;
      const row = TemplateReader.getTemplateById('FunctionLv', starsFunction);
      prompt(Text.LEVEL_UNLOCKS, row?.lv, row?.name);
    }
    this.updateDotsAndStars();
  }

  /** Updates all red dots and, if their tab is open, the stars of the shown beast. */
  private updateDotsAndStars(): void {
    this.drawDots();
    if (this.isStarsTab && beastRow(this.beastId)) this.stars.draw();
  }

  private get isStarsTab(): boolean {
    return this.view.getController('c_type').selectedIndex === Tab.STARS;
  }

  /** Shows red dots on the buttons, tabs and arrows that lead to something that the player can pay for. */
  private drawDots(): void {
    const { view, isStarsTab, _CurShowHorseIdx: shownIndex } = this;
    // Both buttons open the list in which beasts are activated.
    const canActivate = CharData.godBeastCanActivity().length > 0;
    for (const name of ['btn_Illustration_ltx', 'btn_wake'] as const) view.getChild(name).showRedPoint(canActivate);
    const canEvolve = CharData.godBeastCanUp();
    for (const name of ['btn_Evolution_ltx', 'btn_OneKeyEvolution_ltx'] as const)
      view.getChild(name).showRedPoint(canEvolve);

    // The arrows lead to other beasts whose star can be raised.
    const canRaiseStar = this._ArrHorseShow.map((id) => this.stars.canRaise(id));
    view.getChild('btn_upStar').showRedPoint(!!canRaiseStar[shownIndex]);
    view.getChild('btn_Left').showRedPoint(canRaiseStar.slice(0, shownIndex).some(Boolean));
    view.getChild('btn_Right').showRedPoint(canRaiseStar.slice(shownIndex + 1).some(Boolean));

    // The tab that is not open has a dot. In the open one, the buttons have them.
    const [evolutionTab, starsTab] = view.getChild('lst_type').children;
    evolutionTab.showRedPoint(canEvolve && isStarsTab);
    starsTab.showRedPoint(!!canRaiseStar[shownIndex] && !isStarsTab);
  }
}
