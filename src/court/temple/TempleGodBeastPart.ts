import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { itemName, skillName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { readProps, type Prop } from '../../core/readProps';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { SHARES } from '../../hero/heroes/attributeNames';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { AutoStep } from '../../player/AutoStep';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { floatLines, propChanges } from '../../player/props';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource, showSource } from '../../ui/widgets/costLine';
import { showBeast } from '../../ui/widgets/showBeast';
import { starItemsNeeded } from '../beastRules';
import { TempleLogic } from '../TempleLogic';
import { beastRow, skillIds, starOf, listedBeasts } from './beasts';
import { drawSkill } from './lines';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const POINTS_TEXT = 703071;
const RIDE_TEXT = 302002;
const RIDING_TEXT = 302003;
const OPENS_AT_TIER_TEXT = 701028;
const ASK_UNIVERSAL_TEXT = 302009;
const ALL_TEXT = 106100;
const STEPS_PER_TIER = 10;
const BAR_MS = 400;
const MS_BETWEEN_EVOLUTIONS = 550;
/** Kind of an attribute in `getHorsePropArr`. */
const PERCENT = 2;
/** Width in pixels of the star bar's border on each side. */
const BAR_BORDER = 2;

/** Pages of the controller `c_Show`: the evolution that all beasts share. */
enum Evolution {
  /** The page also has the attributes of the next tier. */
  BEFORE_NEXT_TIER,
  IN_LAST_TIER,
  COMPLETE,
  NO_BEAST,
}
/** Pages of the controller `c_max`: the stars of the shown beast. */
enum Stars {
  CAN_RISE,
  COMPLETE,
  NO_BEAST,
}
/** Pages of the controller `c_max` of a row with an attribute. */
enum AttributeRow {
  WITH_NEXT_VALUE,
  WITHOUT_NEXT_VALUE = 2,
}
/** Pages of the controller `c_active` of a skill. */
enum Skill {
  LEARNED,
  LOCKED = 2,
}
/** Pages of the controller `c_skill`: the additional skill that a beast gains with its stars. */
enum StarSkill {
  SHOWN,
  NONE,
}
/** Pages of the controller `c_skilltype`: whether each further star improves this skill. */
enum SkillGrowth {
  WITH_EVERY_STAR,
  NONE,
}
/** Pages of the list of tabs. */
enum Tab {
  EVOLUTION,
  STARS,
}

const stepRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSELV, id);
const steps = () => TemplateReader.getTemplateArray(TemplateReader.HORSELV);
/** Steps are counted through all tiers, from 1. */
const isFirstOfTier = (step: number) => step % STEPS_PER_TIER === 1;
/** The first step of the tier that follows; undefined after the last tier. */
const firstStepAfter = (tier: number) => stepRow(STEPS_PER_TIER * tier + 1);
/** Experience for all steps of a tier. All its steps need the same. */
const experienceOfTier = ({ exp }: RowOf<'HorseLv'>) => STEPS_PER_TIER * exp;

/** Shows what the evolution has changed in the attributes, as texts that float up. */
function floatGains(previousStep: number, newStep: number): void {
  floatLines(propChanges(readProps(stepRow(previousStep)?.prop), readProps(stepRow(newStep)?.prop)));
}

/** Chance of an evolution, in percent with one decimal. `showRate` is in hundredths of a percent. */
const chanceOf = (row: ReturnType<typeof stepRow>) => Math.floor((row?.showRate ?? 0) / 10) / 10;

/** An attribute with its present value and its value at the next tier. */
interface Line {
  name: string;
  now: string;
  next?: string;
}

/** Adds up attributes for which `keyOf` returns the same key. */
function addUp(props: readonly Prop[], keyOf: (prop: Prop) => string): Map<string, Prop> {
  const sums = new Map<string, Prop>();
  for (const prop of props) {
    const key = keyOf(prop);
    const sum = sums.get(key);
    sums.set(key, sum ? { ...sum, share: sum.share + prop.share, flat: sum.flat + prop.flat } : { ...prop });
  }
  return sums;
}

/** Total value of each attribute. Its share, in hundredths of a percent, increases its flat value. */
const totalsOf = (props: readonly Prop[]): Map<string, number> =>
  new Map(
    [...addUp(props, ({ key }) => key)].map(([key, { share, flat }]) => [
      key,
      Math.ceil(flat + (flat * share) / 10000),
    ]),
  );

/** Writes the value of an attribute. The value of a percentage is in hundredths of a percent. */
function valueText(key: string, value: number): string {
  const isPercentage = !!SHARES[key];
  return isPercentage ? `+${value / 100}%` : `+${value}`;
}

/** Lines for the rare attributes of beasts, which apply only to some kinds of troops. */
function rareLines(beasts: readonly RowOf<'Horse'>[]): Line[] {
  const rareProps = beasts.flatMap(({ rareprop }) => readProps(rareprop));
  return [...addUp(rareProps, ({ key, kind }) => `${key}_${kind}`).values()].map(({ key, kind, share, flat }) => ({
    name: TemplateReader.getPropNameByType(kind) + TemplateReader.getPropertyToName(key),
    now: (share ? `+${share / 100}%` : '') + (flat ? `+${flat}` : ''),
  }));
}

/** The god beasts: the evolution that all beasts share, and the skills and stars of each beast. */
export class TempleGodBeastPart extends Page<'Temple/TempleGodBeastPart'> {
  /** Tier of the beasts' common evolution that unlocks each skill. The tier of the first skill is at index 1. */
  private readonly _SkillActivationLv: number[] = [];
  private readonly autoEvolution = new AutoStep(
    API.ProtoPlayer_PlayerMountUpRankReq,
    () => this.evolve(),
    MS_BETWEEN_EVOLUTIONS,
  );
  /** Whether automatic evolution was running when the player last pressed on the page. */
  private wasEvolvingOnPress = false;
  /** Ids of the beasts through which the player can leaf; `_CurShowHorseIdx` is the position of the shown one. */
  private _ArrHorseShow: number[] = [];
  private _CurShowHorseIdx = 0;
  /** Id of the beast that the player rode when the page was last drawn. */
  private _OldSelId = 0;
  /** Evolution step when the page was last drawn. */
  private shownStep = 0;
  private m_arySkill: string[] = [];
  private attributeLines: Line[] = [];
  private _propArr: NonNullable<ReturnType<typeof TempleLogic.getHorsePropArr>> = [];

  constructor() {
    super('Temple/TempleGodBeastPart');
    for (const { sknum, lv } of steps()) this._SkillActivationLv[sknum] ??= lv;
    const { view } = this;
    view.getChild('btn_Left').onClick(this, () => this.changeBeast(-1));
    view.getChild('btn_Right').onClick(this, () => this.changeBeast(1));
    view.getChild('lst_skillnew').setRenderer(this, this.drawSkillItem);
    view.getChild('lst_prop').setRenderer(this, this.drawProp);
    view.getChild('lst_prop2').setRenderer(this, this.drawStarProp);
    view.getChild('lst_type').on('clickitem', this, this.changeTab);
    this.bindEvolution();
    view.getChild('btn_Variety_ltx').onClick(this, () => PlayerLogic.sendChangeMount(this.beastId));
    for (const name of ['btn_Illustration_ltx', 'btn_wake'] as const)
      view.getChild(name).onClick(this, () => openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION));
    this.bindStars();
  }

  /** Connects the buttons for a single evolution and for automatic evolution. */
  private bindEvolution(): void {
    const { view } = this;
    view.on('down', this, this.stopEvolvingOnPress);
    view.getChild('btn_Evolution_ltx').onClick(this, this.evolve);
    view.getChild('btn_OneKeyEvolution_ltx').onClick(this, this.startEvolving);
    // `false`: shows where to get the item, but not how many are needed.
    view.getChild('com_cost').onClick(this, () => this.price && showSource(this.price, false));
  }

  /**
   * A press anywhere stops automatic evolution. `wasEvolvingOnPress` keeps a press on the button for automatic evolution
   * from starting it again.
   */
  private stopEvolvingOnPress(): void {
    this.wasEvolvingOnPress = this.autoEvolution.running;
    this.autoEvolution.stop();
  }

  /** Connects the buttons that raise a beast's star, and those that show its star skill and where to get star items. */
  private bindStars(): void {
    const { view } = this;
    view
      .getChild('btn_skill1')
      .onClick(this, () =>
        openPanel(PanelManageIdx.TEMPLE_GODBEAST_EX_SKILLPOP, { horseId: this.beastId, star: starOf(this.beastId) }),
      );
    for (const name of ['com_slot', 'btn_add'] as const) view.getChild(name).onClick(this, this.showStarSource);
    view.getChild('btn_upStar').onClick(this, this.raiseStar);
  }

  private get beastId(): number {
    return this._ArrHorseShow[this._CurShowHorseIdx] ?? 0;
  }

  /** Whether the player has no beast yet. The page then shows the one that he can activate first. */
  private get hasNoBeast(): boolean {
    return !CharData.mount.Act.length;
  }

  /** Price of the next evolution step; empty after the last one. */
  private get price(): string {
    return stepRow(CharData.mount.Idx + 1)?.cost ?? '';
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
    GameEventManager.onMsg(API.ProtoPlayer_PlayerMountUpStarReq, this, this.drawStars);
    return true;
  }

  protected override belongingsChanged(): void {
    this.drawCost();
    this.view.getChild('lst_skillnew').refreshVirtualList();
    this.drawStars();
  }

  override onHide(): void {
    super.onHide();
    this.autoEvolution.stop();
    timer.clearAll(this);
    GameEventManager.event(GameEventType.GODBEAST_REDPOINT_UPDATE);
  }

  /**
   * Draws the page when it opens, and after an evolution step, a new beast or a change of the ridden one. New experience
   * and attributes are animated unless `immediate` is true.
   */
  setData(immediate = false): void {
    const { Idx: step } = CharData.mount;
    this.stopEvolvingAfterTier(step);
    this.updateBeasts();
    this.drawEvolution(immediate);
    if (!immediate) this.floatGainsUntil(step);
    this.shownStep = step;
    this.drawShownBeast();
  }

  /** Automatic evolution stops when the beasts have reached a new tier or the last step. */
  private stopEvolvingAfterTier(step: number): void {
    const hasNewTier = step !== this.shownStep && isFirstOfTier(step);
    const isComplete = !stepRow(step + 1);
    if (hasNewTier || isComplete) this.autoEvolution.stop();
  }

  /** Shows as floating texts what the player has gained since the page was last drawn. */
  private floatGainsUntil(step: number): void {
    const hadStepBefore = this.shownStep > 0;
    if (hadStepBefore && step !== this.shownStep) floatGains(this.shownStep, step);
  }

  /** Updates the beasts to leaf through. The shown beast stays, unless the player has begun to ride another one. */
  private updateBeasts(): void {
    const { Sel: riddenBeast } = CharData.mount;
    const hasChangedMount = riddenBeast !== this._OldSelId;
    this._OldSelId = riddenBeast;
    const shownBeast = this.beastId;
    this._ArrHorseShow = this.beastsToLeafThrough();
    const mustShowMount = hasChangedMount && this._ArrHorseShow.includes(riddenBeast);
    const beastToShow = mustShowMount ? riddenBeast : shownBeast;
    this._CurShowHorseIdx = Math.max(0, this._ArrHorseShow.indexOf(beastToShow));
  }

  /** Ids of the player's beasts. If he has none yet, only the one that he can activate first. */
  private beastsToLeafThrough(): number[] {
    if (!this.hasNoBeast) return [...CharData.mount.Act].sort((a, b) => a - b);
    return listedBeasts()
      .slice(0, 1)
      .map(({ id }) => id);
  }

  /** Shows the evolution that all beasts share: its tier, experience and price, and the attributes that it gives. */
  private drawEvolution(immediate: boolean): void {
    const { view } = this;
    const { Idx: step } = CharData.mount;
    const currentStep = stepRow(step);
    const tier = currentStep?.lv ?? 0;
    const nextStep = stepRow(step + 1);
    const firstStepOfNextTier = nextStep && firstStepAfter(nextStep.lv);
    view.getChild('text_probability').text = TemplateReader.getLanguageById2(Text.CHANCE_OF, chanceOf(currentStep));
    const hasNextStep = !!nextStep;
    const hasNextTier = !!firstStepOfNextTier;
    view.setPage('c_Show', this.evolutionPage(hasNextStep, hasNextTier));
    // After the last step, the bar shows what this step has needed.
    const stepInBar = (nextStep ?? currentStep)!;
    this.drawBar(immediate, experienceOfTier(stepInBar), CharData.mount.Exp);
    this.drawCost();
    this.drawTier(tier);
    this.drawAttributes(step, firstStepOfNextTier?.prop);
  }

  /** Lists the attributes of an evolution step, with those of the next tier. */
  private drawAttributes(step: number, attributesOfNextTier: string | undefined): void {
    // The player gets evolution step 1 with his first beast. Until then, show the attributes of this step.
    const shownStep = step || 1;
    this.attributeLines = this.linesOf(stepRow(shownStep)?.prop ?? '', attributesOfNextTier);
    this.view.getChild('lst_prop').numItems = this.attributeLines.length;
  }

  private drawTier(tier: number): void {
    const sign = this.view.getChild('com_lv');
    const isHighestTier = tier === steps().at(-1)!.lv;
    sign.setPage('c_lv', isHighestTier);
    sign.getChild('com_LvText').getChild('text_lv').text = String(tier);
  }

  private evolutionPage(hasNextStep: boolean, hasNextTier: boolean): Evolution {
    if (this.hasNoBeast) return Evolution.NO_BEAST;
    if (!hasNextStep) return Evolution.COMPLETE;
    return hasNextTier ? Evolution.BEFORE_NEXT_TIER : Evolution.IN_LAST_TIER;
  }

  /** Runs the bar to the new experience. When a new tier is reached, the bar fills completely and then starts again. */
  private drawBar(immediate: boolean, neededExperience: number, experience: number): void {
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    if (immediate || experience === bar.value) {
      this.setBar(neededExperience, experience);
      return;
    }
    const isNewTier = experience < bar.value;
    if (isNewTier) {
      const showNewTier = Callback.of(null, () => this.setBar(neededExperience, experience));
      bar.tweenValue(bar.max, BAR_MS, showNewTier);
      this.drawBarTitle(bar.max, bar.max);
    } else {
      bar.tweenValue(experience, BAR_MS);
      this.drawBarTitle(experience, bar.max);
    }
  }

  private setBar(max: number, value: number): void {
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    bar.max = max;
    bar.value = value;
    this.drawBarTitle(value, max);
  }

  private drawBarTitle(experience: number, neededExperience: number): void {
    const text = `${Math.round(experience)}/${Math.round(neededExperience)}`;
    this.view.getChild('com_bar').getChild('title').text = text;
  }

  private drawCost(): void {
    const { price } = this;
    if (!price) return;
    const label = this.view.getChild('com_cost');
    ComSlot.setComSlot(label.getChild('icon'), price, false).setOnClick(false);
    label.title = ComFunConfig.frameColorCurrItem2(price);
  }

  /**
   * Attributes that all active beasts give together, including their common evolution, now and at the next tier. Rare
   * attributes come last.
   */
  private linesOf(presentTierProps: string, nextTierProps: string | undefined): Line[] {
    const beasts = this._ArrHorseShow.flatMap((id) => beastRow(id) ?? []);
    const propsOfBeasts = beasts.flatMap(({ prop }) => readProps(prop));
    const totalsAtTier = (tierProps: string) => totalsOf([...readProps(tierProps), ...propsOfBeasts]);
    const presentValues = totalsAtTier(presentTierProps);
    const nextValues = nextTierProps ? totalsAtTier(nextTierProps) : undefined;
    const allPrefix = TemplateReader.getLanguageById(ALL_TEXT);
    const lines = [...presentValues].map(([key, value]): Line => ({
      name: `${allPrefix}${TemplateReader.getPropertyToName(key)}`,
      now: valueText(key, value),
      next: nextValues && valueText(key, nextValues.get(key) ?? value),
    }));
    return [...lines, ...rareLines(beasts)];
  }

  private drawProp(index: number, row: UiOf<'Temple/beast_prop'>): void {
    const { name, now: present, next } = this.attributeLines[index];
    row.setPage('c_max', next === undefined ? AttributeRow.WITHOUT_NEXT_VALUE : AttributeRow.WITH_NEXT_VALUE);
    row.getChild('title').text = name;
    row.getChild('text_attributesNum0').text = present;
    row.getChild('text_attributesNum1').text = next ?? '';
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
    else this.drawDots();
  }

  /** The player can ride each of his beasts, but only one at a time. */
  private drawRideButton(): void {
    const { view } = this;
    const isRidden = this.beastId === CharData.mount.Sel;
    const canRide = !isRidden && !this.hasNoBeast;
    const button = view.getChild('btn_Variety_ltx');
    button.visible = button.enabled = view.getChild('ani_btn').visible = canRide;
    button.title = TemplateReader.getLanguageById(isRidden ? RIDING_TEXT : RIDE_TEXT);
  }

  /** Points of a beast, with those that the player's evolution step gives to every beast. */
  private pointsOf(beast: RowOf<'Horse'>): number {
    const evolutionStep = stepRow(CharData.mount.Idx || 1);
    return beast.horse_pt + (evolutionStep?.horse_pt ?? 0);
  }

  /** Shows a beast with its skills, points and stars. A beast that the player does not have yet is pale. */
  private drawBeast(beast: RowOf<'Horse'>): void {
    const { view } = this;
    this.m_arySkill = skillIds(beast);
    view.getChild('lst_skillnew').numItems = this.m_arySkill.length;
    // The two columns contain the scale and the offset of the picture on this page.
    showBeast(view.getChild('lod_icon'), beast, beast.tem_sc_xy, beast.tem_dev_xy);
    view.getChild('lod_icon').alpha = this.hasNoBeast ? 0.5 : 1;
    view.getChild('text_horseName').text = beast.name;
    // The grade of the beast, from "B" to "SSS".
    ComFunConfig.getzZICON(view.getChild('lod_quality'), beast.quality);
    view.getChild('text_horse_pt').text = TemplateReader.getLanguageById2(POINTS_TEXT, this.pointsOf(beast));
    this.drawStars();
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
      // The tiers that unlock the skills begin at index 1.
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

  // Evolution of all beasts together

  /** Pays for one evolution. Returns false if the player cannot pay or the evolution is complete. */
  private evolve(): boolean {
    if (!this.price || !payOrSource(this.price)) return false;
    PlayerLogic.sendMountUpRan();
    return true;
  }

  /** Starts automatic evolution, unless the press on the button has just stopped it. */
  private startEvolving(): void {
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    if (!this.wasEvolvingOnPress) this.autoEvolution.start();
  }

  // Stars of the shown beast

  /** Shows the tab that the player has tapped. If the stars are not unlocked yet, the evolution stays selected. */
  private changeTab(): void {
    const tabs = this.view.getChild('lst_type');
    const { TEMPLE_GODBEAST_STAR: starsFunction } = FunctionManageIdx;
    if (tabs.selectedIndex === Tab.STARS && !FunctionManage.inst.IsOpen(starsFunction)) {
      tabs.selectedIndex = Tab.EVOLUTION;
      const row = TemplateReader.getTemplateById('FunctionLv', starsFunction);
      prompt(Text.LEVEL_UNLOCKS, row?.lv, row?.name);
    }
    this.drawStars();
  }

  /** Id of the item that can replace the star items of all beasts of the shown beast's quality; 0 if there is none. */
  private get universalItem(): number {
    const beastQuality = beastRow(this.beastId)?.quality;
    // "quality:item,…"
    const items = splitList(TemplateReader.getGameConfig(Setting.UNIVERSAL_SPIRITS)).map((pair) =>
      pair.split(':').map(Number),
    );
    const [, item = 0] = items.find(([quality]) => quality === beastQuality) ?? [];
    return item;
  }

  /** Owned star items, without and with universal ones, and the number that the next star needs. */
  private starItems(): { owned: number; withUniversal: number; needed: number } {
    const beast = beastRow(this.beastId)!;
    const owned = BagData.inst.getItemNum(beast.cost_star);
    const withUniversal = owned + BagData.inst.getItemNum(this.universalItem);
    const nextStar = TemplateReader.getTemplateArray(TemplateReader.HORSESTAR)[starOf(this.beastId) + 1];
    return { owned, withUniversal, needed: starItemsNeeded(nextStar, beast.quality) };
  }

  private get hasAllStars(): boolean {
    return this.starItems().needed === Infinity;
  }

  /** Shows the stars of the beast, the skill and attributes that they give, and the items for the next one. */
  private drawStars(): void {
    const { view, beastId } = this;
    this.drawDots();
    const isStarsTab = view.getController('c_type').selectedIndex === Tab.STARS;
    if (!beastRow(beastId) || !isStarsTab) return;
    const star = starOf(beastId);
    this.drawStarSkill(star);
    view.getChild('com_star').setPage('c_star', star);
    const { hasAllStars: isTop } = this;
    const page = isTop ? Stars.COMPLETE : Stars.CAN_RISE;
    view.setPage('c_max', this.hasNoBeast ? Stars.NO_BEAST : page);
    if (!isTop) this.drawStarBar();
    this._propArr = TempleLogic.getHorsePropArr(beastId, star) ?? [];
    view.getChild('lst_prop2').numItems = this._propArr.length;
  }

  /** Shows the additional skill that the beast has gained with its stars, and whether more stars improve it. */
  private drawStarSkill(star: number): void {
    const { view } = this;
    const skill = ComFunConfig.getSkillByStar(star, ComFunConfig.getHorseExtraskill(this.beastId));
    view.setPage('c_skill', skill ? StarSkill.SHOWN : StarSkill.NONE);
    if (!skill) return;
    drawSkill(view.getChild('btn_main_skill').getChild('comSlot'), skill.skId, star);
    view.getChild('text_skill_Name').text = skillName(skill.skId);
    // The skills of a beast without a star have level 1.
    const skillLevel = star + 1;
    view.getChild('com_skill_des').title = HeroData.getSkillCommonDesc(skill.skId, skillLevel);
    const growsWithStars = !!TemplateReader.getTemplateById(TemplateReader.SKILL, skill.skId)?.lvparam;
    view.setPage('c_skilltype', growsWithStars ? SkillGrowth.WITH_EVERY_STAR : SkillGrowth.NONE);
  }

  /** Shows how many items the player has for the next star, and as a preview how far universal items would bring him. */
  private drawStarBar(): void {
    const { view } = this;
    const { owned, withUniversal, needed } = this.starItems();
    const bar = view.getChild('bar_frag_long');
    bar.max = needed;
    bar.value = Math.min(owned, needed);
    bar.getChild('title').text = `${owned}/${needed}`;
    const fullWidth = bar.width - 2 * BAR_BORDER;
    const previewWidth = fullWidth * Math.min(withUniversal / needed, 1);
    bar.getChild('bar_preview').width = previewWidth;
    const hasUniversalItems = withUniversal > owned;
    const needsUniversalItems = owned < needed;
    bar.setPage('c_bubble', hasUniversalItems && needsUniversalItems);
    this.drawBubble(previewWidth);
    const starItem = `${ComSlot.ITEM}:${beastRow(this.beastId)!.cost_star}:0`;
    ComSlot.setComSlot(view.getChild('com_slot'), starItem, false).setOnClick(false);
  }

  /** Shows the universal item in a speech bubble, whose middle is at the end of the preview. */
  private drawBubble(previewWidth: number): void {
    const bubble = this.view.getChild('bar_frag_long').getChild('com_bubble');
    bubble.x = previewWidth - bubble.width / 2;
    const universalItem = `${ComSlot.ITEM}:${this.universalItem}:1`;
    ComSlot.setComSlot(bubble.getChild('com_item'), universalItem, false).setOnClick(false);
  }

  /** Draws an attribute that the stars give, with its value at the next star. */
  private drawStarProp(index: number, row: UiOf<'Temple/beast_prop'>): void {
    const [key, kind, presentValue, nextValue] = this._propArr[index];
    const valueText = (value: number) => `+${value}${kind === PERCENT ? '%' : ''}`;
    const { hasAllStars: isTop } = this;
    row.getChild('title').text = HeroData.getLgIDbyNameText(key);
    row.getChild('text_attributesNum0').text = valueText(presentValue);
    row.getChild('text_attributesNum1').text = isTop ? '' : valueText(nextValue);
    row.setPage('c_max', isTop);
  }

  private showStarSource(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: beastRow(this.beastId)?.cost_star });
  }

  /** Raises the beast by a star. The player is asked before universal items are used for the missing star items. */
  private raiseStar(): void {
    const { beastId } = this;
    if (this.hasAllStars) return;
    const { owned, withUniversal, needed } = this.starItems();
    if (owned >= needed) PlayerLogic.sendUpStar(beastId);
    else if (withUniversal >= needed)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        // Closes the question if the beast has got its star in the meantime.
        about: () => starOf(beastId),
        content: TemplateReader.getLanguageById2(ASK_UNIVERSAL_TEXT, needed - owned, itemName(this.universalItem)),
        okHandler: Callback.of(null, () => PlayerLogic.sendUpStar(beastId)),
      });
    else this.showStarSource();
  }

  private canRaiseStar(beast: number): boolean {
    if (this.hasNoBeast) return false;
    const ownedItems = BagData.inst.getItemNum(beastRow(beast)?.cost_star ?? 0);
    return TempleLogic.redPointCheckHorseStarOne(beast, starOf(beast), ownedItems);
  }

  /** Shows a red dot on the other tab if the player can pay for something there. The open tab has dots on its buttons. */
  private drawTabDots(canEvolve: boolean): void {
    const { view } = this;
    const canRaiseShown = this.canRaiseStar(this.beastId);
    const isStarsTab = view.getController('c_type').selectedIndex === Tab.STARS;
    const [evolutionTab, starsTab] = view.getChild('lst_type').children;
    evolutionTab.showRedPoint(canEvolve && isStarsTab);
    starsTab.showRedPoint(canRaiseShown && !isStarsTab);
  }

  /** Shows red dots on the buttons, tabs and arrows that lead to something that the player can pay for. */
  private drawDots(): void {
    const { view } = this;
    // Both buttons open the list in which beasts are activated.
    const canActivate = CharData.godBeastCanActivity().length > 0;
    for (const name of ['btn_Illustration_ltx', 'btn_wake'] as const) view.getChild(name).showRedPoint(canActivate);
    const canEvolve = CharData.godBeastCanUp();
    for (const name of ['btn_Evolution_ltx', 'btn_OneKeyEvolution_ltx'] as const)
      view.getChild(name).showRedPoint(canEvolve);
    this.drawStarDots();
    this.drawTabDots(canEvolve);
  }

  /** Marks the button for the next star, and the arrows that lead to other beasts whose star can be raised. */
  private drawStarDots(): void {
    const { view, _CurShowHorseIdx: shownIndex } = this;
    const canRaise = this._ArrHorseShow.map((id) => this.canRaiseStar(id));
    view.getChild('btn_upStar').showRedPoint(!!canRaise[shownIndex]);
    view.getChild('btn_Left').showRedPoint(canRaise.slice(0, shownIndex).some(Boolean));
    view.getChild('btn_Right').showRedPoint(canRaise.slice(shownIndex + 1).some(Boolean));
  }
}
