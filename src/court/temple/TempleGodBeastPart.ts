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
import { TemplateReader } from '../../core/TemplateReader';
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
const PERCENT = 2;

const stepRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSELV, id);
const steps = () => TemplateReader.getTemplateArray(TemplateReader.HORSELV);

interface Line {
  name: string;
  now: string;
  next?: string;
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
  private wasEvolving = false;
  private _ArrHorseShow: number[] = [];
  private _CurShowHorseIdx = 0;
  private _OldSelId = 0;
  private shownStep = 0;
  private m_arySkill: string[] = [];
  private lines: Line[] = [];
  private _propArr: NonNullable<ReturnType<typeof TempleLogic.getHorsePropArr>> = [];

  constructor() {
    super('Temple/TempleGodBeastPart');
    for (const { sknum, lv } of steps()) this._SkillActivationLv[sknum] ??= lv;
    const { view } = this;
    view.getChild('btn_Left').onClick(this, () => this.move(-1));
    view.getChild('btn_Right').onClick(this, () => this.move(1));
    view.getChild('lst_skillnew').setRenderer(this, this.drawSkillItem);
    view.getChild('lst_prop').setRenderer(this, this.drawProp);
    view.getChild('lst_prop2').setRenderer(this, this.drawStarProp);
    view.getChild('lst_type').on('clickitem', this, this.changeTab);
    // A press anywhere stops automatic evolution. `wasEvolving` keeps a press on the button for automatic evolution
    // from starting it again.
    view.on('down', this, () => {
      this.wasEvolving = this.autoEvolution.running;
      this.autoEvolution.stop();
    });
    view.getChild('btn_Evolution_ltx').onClick(this, this.evolve);
    view.getChild('btn_OneKeyEvolution_ltx').onClick(this, this.startEvolving);
    view.getChild('com_cost').onClick(this, () => this.price && showSource(this.price, false));
    view.getChild('btn_Variety_ltx').onClick(this, () => PlayerLogic.sendChangeMount(this.beastId));
    for (const name of ['btn_Illustration_ltx', 'btn_wake'] as const)
      view.getChild(name).onClick(this, () => openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION));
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

  private get price(): string {
    return stepRow(CharData.mount.Idx + 1)?.cost ?? '';
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this._OldSelId = 0;
    this.setData(true);
    const ready = this.m_arySkill.findIndex((_id, i) => this.canRaiseSkill(i));
    if (this.m_arySkill.length) this.view.getChild('lst_skillnew').scrollToView(Math.max(ready, 0));
    GameEventManager.onMsg(API.ProtoPlayer_PlayerActiveMountReq, this, (reply: unknown) => this.setData(!!reply));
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

  setData(immediate = false): void {
    const { view } = this;
    const { Act, Sel, Idx, Exp } = CharData.mount;
    const now = stepRow(Idx);
    const next = stepRow(Idx + 1);
    const isNewTier = Idx % STEPS_PER_TIER === 1 && Idx !== this.shownStep;
    if (!next || isNewTier) this.autoEvolution.stop();
    const shownBeast = this.beastId;
    this._ArrHorseShow = this.hasNoBeast
      ? listedBeasts()
          .slice(0, 1)
          .map(({ id }) => id)
      : [...Act].sort((a, b) => a - b);
    // A new beast may have been inserted before the shown one.
    this._CurShowHorseIdx = Math.max(0, this._ArrHorseShow.indexOf(shownBeast));
    if (Sel !== this._OldSelId) {
      this._OldSelId = Sel;
      if (this._ArrHorseShow.includes(Sel)) this._CurShowHorseIdx = this._ArrHorseShow.indexOf(Sel);
    }
    view.getChild('text_probability').text = TemplateReader.getLanguageById2(
      Text.CHANCE_OF,
      Math.floor((now?.showRate ?? 0) / 10) / 10,
    );
    const target = next && stepRow(STEPS_PER_TIER * next.lv + 1);
    // Layouts of "c_Show": 0 with the next tier's attributes, 1 without them, 2 evolution complete, 3 no beast.
    view.setPage('c_Show', this.hasNoBeast ? 3 : !next ? 2 : target ? 0 : 1);
    this.drawBar(immediate, STEPS_PER_TIER * (next ?? now)!.exp, Exp);
    this.drawCost();
    const top = steps().at(-1)!.lv;
    view.getChild('com_lv').setPage('c_lv', now?.lv === top);
    view.getChild('com_lv').getChild('com_LvText').getChild('text_lv').text = String(now?.lv ?? 0);
    // The player gets evolution step 1 with his first beast. Until then, show the attributes of this step.
    this.lines = this.linesOf(stepRow(Idx || 1)?.prop ?? '', target && target.prop);
    view.getChild('lst_prop').numItems = this.lines.length;
    if (!immediate && this.shownStep && this.shownStep !== Idx)
      floatLines(propChanges(readProps(stepRow(this.shownStep)?.prop), readProps(now?.prop)));
    this.shownStep = Idx;
    this.move(0);
  }

  /** When a new tier is reached, the bar fills completely and then starts again. */
  private drawBar(immediate: boolean, max: number, value: number): void {
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    const stand = () => {
      bar.max = max;
      bar.value = value;
      this.view.getChild('com_bar').getChild('title').text = `${Math.round(value)}/${Math.round(max)}`;
    };
    if (immediate || value === bar.value) stand();
    else if (value > bar.value) {
      bar.tweenValue(value, BAR_MS);
      this.view.getChild('com_bar').getChild('title').text = `${Math.round(value)}/${Math.round(bar.max)}`;
    } else {
      bar.tweenValue(bar.max, BAR_MS, Callback.of(null, stand));
      this.view.getChild('com_bar').getChild('title').text = `${Math.round(bar.max)}/${Math.round(bar.max)}`;
    }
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
  private linesOf(now: string, target: string | undefined): Line[] {
    const beasts = this._ArrHorseShow.flatMap((id) => beastRow(id) ?? []);
    const common = beasts.flatMap(({ prop }) => readProps(prop));
    const values = (text: string) => {
      const sums = new Map<string, Prop>();
      for (const prop of [...readProps(text), ...common]) {
        const sum = sums.get(prop.key);
        sums.set(prop.key, sum ? { ...sum, share: sum.share + prop.share, flat: sum.flat + prop.flat } : { ...prop });
      }
      return new Map([...sums].map(([key, { share, flat }]) => [key, Math.ceil(flat + (flat * share) / 10000)]));
    };
    const later = target ? values(target) : undefined;
    const valueText = (key: string, value: number) => (SHARES[key] ? `+${value / 100}%` : `+${value}`);
    const allPrefix = TemplateReader.getLanguageById(ALL_TEXT);
    const lines = [...values(now)].map(([key, value]): Line => ({
      name: `${allPrefix}${TemplateReader.getPropertyToName(key)}`,
      now: valueText(key, value),
      next: later && valueText(key, later.get(key) ?? value),
    }));
    const rare = new Map<string, Prop>();
    for (const prop of beasts.flatMap(({ rareprop }) => readProps(rareprop))) {
      const key = `${prop.key}_${prop.kind}`;
      const sum = rare.get(key);
      rare.set(key, sum ? { ...sum, share: sum.share + prop.share, flat: sum.flat + prop.flat } : { ...prop });
    }
    for (const { key, kind, share, flat } of rare.values())
      lines.push({
        name: TemplateReader.getPropNameByType(kind) + TemplateReader.getPropertyToName(key),
        now: (share ? `+${share / 100}%` : '') + (flat ? `+${flat}` : ''),
      });
    return lines;
  }

  private drawProp(index: number, row: UiOf<'Temple/beast_prop'>): void {
    const { name, now, next } = this.lines[index];
    row.setPage('c_max', next === undefined ? 2 : 0);
    row.getChild('title').text = name;
    row.getChild('text_attributesNum0').text = now;
    row.getChild('text_attributesNum1').text = next ?? '';
  }

  // Selecting and drawing the shown beast

  /** Shows a beast that was selected in another window. */
  MoveHorseID(id: number): void {
    const index = this._ArrHorseShow.indexOf(id);
    if (index >= 0) this._CurShowHorseIdx = index;
    this.move(0);
  }

  private move(by: -1 | 0 | 1): void {
    const { view } = this;
    if (this._ArrHorseShow[this._CurShowHorseIdx + by]) this._CurShowHorseIdx += by;
    const beast = beastRow(this.beastId);
    view.getChild('btn_Left').visible = this._CurShowHorseIdx > 0;
    view.getChild('btn_Right').visible = this._CurShowHorseIdx < this._ArrHorseShow.length - 1;
    const isRidden = this.beastId === CharData.mount.Sel;
    const ride = view.getChild('btn_Variety_ltx');
    ride.visible = ride.enabled = view.getChild('ani_btn').visible = !isRidden && !this.hasNoBeast;
    ride.title = TemplateReader.getLanguageById(isRidden ? RIDING_TEXT : RIDE_TEXT);
    if (!beast) {
      this.drawDots();
      return;
    }
    this.m_arySkill = skillIds(beast);
    view.getChild('lst_skillnew').numItems = this.m_arySkill.length;
    showBeast(view.getChild('lod_icon'), beast, beast.tem_sc_xy, beast.tem_dev_xy);
    view.getChild('lod_icon').alpha = this.hasNoBeast ? 0.5 : 1;
    view.getChild('text_horseName').text = beast.name;
    ComFunConfig.getzZICON(view.getChild('lod_quality'), beast.quality);
    view.getChild('text_horse_pt').text = TemplateReader.getLanguageById2(
      POINTS_TEXT,
      beast.horse_pt + (stepRow(CharData.mount.Idx || 1)?.horse_pt ?? 0),
    );
    this.drawStars();
  }

  private nextLevel(position: number) {
    const level = CharData.mount.SkillAry[position] ?? 0;
    return level ? TemplateReader.getTemplateById(TemplateReader.HORSESKILL, level + 1) : undefined;
  }

  private canRaiseSkill(position: number): boolean {
    return canPay(this.nextLevel(position)?.cost);
  }

  private drawSkillItem(position: number, item: UiOf<'Temple/beast_skill'>): void {
    const skillId = Number(this.m_arySkill[position]);
    const level = CharData.mount.SkillAry[position] ?? 0;
    drawSkill(item.getChild('slot'), skillId, level);
    item.setPage('c_active', level ? 0 : 2);
    item.setPage('c_tips', level && !this.nextLevel(position) ? 1 : 0);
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

  // Evolution of all beasts together

  private evolve(): boolean {
    if (!this.price || !payOrSource(this.price)) return false;
    PlayerLogic.sendMountUpRan();
    return true;
  }

  private startEvolving(): void {
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    if (!this.wasEvolving) this.autoEvolution.start();
  }

  // Stars of the shown beast

  private changeTab(): void {
    const { view } = this;
    const tabs = view.getChild('lst_type');
    const gate = FunctionManageIdx.TEMPLE_GODBEAST_STAR;
    if (tabs.selectedIndex === 1 && !FunctionManage.inst.IsOpen(gate)) {
      tabs.selectedIndex = 0;
      const row = TemplateReader.getTemplateById('FunctionLv', gate);
      prompt(Text.LEVEL_UNLOCKS, row?.lv, row?.name);
    }
    this.drawStars();
  }

  private get universalItem(): number {
    const quality = beastRow(this.beastId)?.quality;
    const pair = splitList(TemplateReader.getGameConfig(Setting.UNIVERSAL_SPIRITS))
      .map((one) => one.split(':').map(Number))
      .find(([grade]) => grade === quality);
    return pair?.[1] ?? 0;
  }

  /** Owned star items, owned star items including universal ones, and the number needed for the next star. */
  private starItems(): [owned: number, withUniversal: number, need: number] {
    const beast = beastRow(this.beastId)!;
    const owned = BagData.inst.getItemNum(beast.cost_star);
    const next = TemplateReader.getTemplateArray(TemplateReader.HORSESTAR)[starOf(this.beastId) + 1];
    return [owned, owned + BagData.inst.getItemNum(this.universalItem), starItemsNeeded(next, beast.quality)];
  }

  private get isTop(): boolean {
    return this.starItems()[2] === Infinity;
  }

  private drawStars(): void {
    const { view, beastId } = this;
    this.drawDots();
    const beast = beastRow(beastId);
    if (!beast || !view.getController('c_type').selectedIndex) return;
    const star = starOf(beastId);
    const skill = ComFunConfig.getSkillByStar(star, ComFunConfig.getHorseExtraskill(beastId));
    view.setPage('c_skill', skill ? 0 : 1);
    if (skill) {
      drawSkill(view.getChild('btn_main_skill').getChild('comSlot'), skill.skId, star);
      view.getChild('text_skill_Name').text = skillName(skill.skId);
      view.getChild('com_skill_des').title = HeroData.getSkillCommonDesc(skill.skId, star + 1, 0);
      view.setPage('c_skilltype', TemplateReader.getTemplateById(TemplateReader.SKILL, skill.skId)?.lvparam ? 0 : 1);
    }
    view.getChild('com_star').setPage('c_star', star);
    const { isTop } = this;
    view.setPage('c_max', this.hasNoBeast ? 2 : isTop ? 1 : 0);
    if (!isTop) this.drawStarBar();
    this._propArr = TempleLogic.getHorsePropArr(beastId, star) ?? [];
    view.getChild('lst_prop2').numItems = this._propArr.length;
  }

  private drawStarBar(): void {
    const { view } = this;
    const [owned, withUniversal, need] = this.starItems();
    const bar = view.getChild('bar_frag_long');
    const reached = (bar.width - 4) * Math.min(withUniversal / need, 1);
    bar.max = need;
    bar.value = Math.min(owned, need);
    bar.getChild('title').text = `${owned}/${need}`;
    bar.getChild('bar_preview').width = reached;
    bar.setPage('c_bubble', withUniversal > owned && owned < need);
    bar.getChild('com_bubble').x = reached - bar.getChild('com_bubble').width / 2;
    ComSlot.setComSlot(
      bar.getChild('com_bubble').getChild('com_item'),
      `${ComSlot.ITEM}:${this.universalItem}:1`,
      false,
    ).setOnClick(false);
    ComSlot.setComSlot(
      view.getChild('com_slot'),
      `${ComSlot.ITEM}:${beastRow(this.beastId)!.cost_star}:0`,
      false,
    ).setOnClick(false);
  }

  private drawStarProp(index: number, row: UiOf<'Temple/beast_prop'>): void {
    const [key, kind, now, next] = this._propArr[index];
    const show = (value: number) => `+${value}${kind === PERCENT ? '%' : ''}`;
    const { isTop } = this;
    row.getChild('title').text = HeroData.getLgIDbyNameText(key);
    row.getChild('text_attributesNum0').text = show(now);
    row.getChild('text_attributesNum1').text = isTop ? '' : show(next);
    row.setPage('c_max', isTop);
  }

  private showStarSource(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: beastRow(this.beastId)?.cost_star });
  }

  private raiseStar(): void {
    const { beastId } = this;
    if (this.isTop) return;
    const [owned, withUniversal, need] = this.starItems();
    if (owned >= need) PlayerLogic.sendUpStar(beastId);
    else if (withUniversal >= need)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        about: () => starOf(beastId),
        content: TemplateReader.getLanguageById2(ASK_UNIVERSAL_TEXT, need - owned, itemName(this.universalItem)),
        okHandler: Callback.of(null, () => PlayerLogic.sendUpStar(beastId)),
      });
    else this.showStarSource();
  }

  private drawDots(): void {
    const { view } = this;
    const canWake = CharData.godBeastCanActivity().length > 0;
    for (const name of ['btn_Illustration_ltx', 'btn_wake'] as const) view.getChild(name).showRedPoint(canWake);
    const canGrow = CharData.godBeastCanUp();
    const canRise = this._ArrHorseShow.map(
      (id) =>
        !this.hasNoBeast &&
        TempleLogic.redPointCheckHorseStarOne(id, starOf(id), BagData.inst.getItemNum(beastRow(id)?.cost_star ?? 0)),
    );
    const shownIndex = this._CurShowHorseIdx;
    view.getChild('btn_Left').showRedPoint(canRise.slice(0, shownIndex).some(Boolean));
    view.getChild('btn_Right').showRedPoint(canRise.slice(shownIndex + 1).some(Boolean));
    const onStars = view.getController('c_type').selectedIndex === 1;
    const [growth, stars] = view.getChild('lst_type').children;
    growth.showRedPoint(onStars && canGrow);
    stars.showRedPoint(!onStars && !!canRise[shownIndex]);
    view.getChild('btn_upStar').showRedPoint(!!canRise[shownIndex]);
    for (const name of ['btn_Evolution_ltx', 'btn_OneKeyEvolution_ltx'] as const)
      view.getChild(name).showRedPoint(canGrow);
  }
}
