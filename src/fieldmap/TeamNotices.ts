/*
 * Reacts to four game events by drawing short-lived pictures and texts on one map layer, at the
 * current position of a march. Boss events add a fading figure or effect clips that remove
 * themselves when they end. Item and battle events take a notice component from a shared pool,
 * fill it, play its transition and put it back when the transition completes. Battle results form
 * a chain: the end of one notice starts the next, and the march is looked up again at each step
 * because it can change or vanish in between. Whoever creates the object must call dispose, or the
 * event manager keeps calling it.
 */
import { Setting } from '../core/settings';
import { Text } from '../core/texts';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Tween } from '../engine/Tween';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import { UiPackage } from '../engine/ui/UiPackage';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { ComSlot } from '../ui/widgets/ComSlot';
import { cellAt, type Point } from './grid';
import { directionOf } from './Figure';
import { type MarchingClass, type MarchRecord, MarchStatus } from './MarchingClass';
import { ResouMapData } from './ResouMapData';
import { BOSS_KEY, FightKind, MarchKind } from './rules';

const BOSS_SIZE = 2.6;
const FADE_MS = 2000;
/** Ids of won items that stay in the notice above the march. All other items fly to a button of the main interface. */
const NOT_FLYING_ITEMS = [10036, 160004];
/**
 * Item type whose items also stay in the notice, whatever their id.
 */
const HUNT_MARK_TYPE = 16;
const FLAGS_SETTING = Setting.FLAGS_PER_PLOT;

interface TextOfFight {
  text: string;
  /** Whether the notice also shows the flags that the plot has cost. */
  flags?: boolean;
}

/** Notices above marches: items that they have won, and results of their battles. */
export class TeamNotices {
  /**
   * Hidden notices by component name, ready for reuse. They remain children of the layer, and none
   * of them may still be playing its transition.
   */
  private readonly spare = new Map<string, UiComponent[]>();

  /**
   * Every listener is registered with this object as its caller, which is what lets dispose remove
   * them all with one call.
   */
  constructor(private readonly layer: UiComponent) {
    GameEventManager.on(GameEventType.RMAP_SHOW_ITEM, this, this.ShowTeamItem);
    GameEventManager.on(GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER, this, this.RMapBossDeadOrDisappear);
    GameEventManager.on(GameEventType.RMAP_BOSS_APPEARS_ANI, this, this.RMapBossAppearsAni);
    GameEventManager.on(GameEventType.RMAP_SHOW_FLOATING_TEXT, this, this.ShowTeamFloatingText);
  }

  dispose(): void {
    GameEventManager.offAllCaller(this);
  }

  /** Plays the death of the boss, or his departure if he was not defeated. */
  RMapBossDeadOrDisappear({ bloodVolumeData }: MarchRecord): void {
    const march = ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);
    if (!march?.IsShow) return;
    const health = march.StrToArray(bloodVolumeData);
    // The third part of each entry is the health left. Parts of 0 and 0 mean slain, 0 and 120 mean
    // that he leaves alive. An empty list counts as alive, and a missing or unreadable number
    // counts as no health, because NaN > 0 is false.
    const isSlain = health.length > 0 && health.every(([, , left]) => !(Number(left) > 0));
    const figure = new GameAniBase();
    const behavior = isSlain ? BattleConfig.UNIT_BEHAVIOR_DEAD : BattleConfig.UNIT_BEHAVIOR_STAND;
    const looks = directionOf(march.CurrRotation);
    figure.setData(march.heroViewId, looks, behavior, undefined, undefined, undefined, undefined, isSlain);
    figure.scale.set(BOSS_SIZE);
    figure.position.set(march.CurrPos.x, march.CurrPos.y);
    this.layer.node.addChild(figure);
    // A slain boss first lies still for 2000 ms while his death plays and then fades for 2000 ms,
    // so he is gone after 4 seconds. A departing boss fades at once and is gone after 2. The
    // figure is destroyed when the fade ends.
    Tween.to(figure, { alpha: 0.2 }, FADE_MS, undefined, Callback.of(figure, figure.destroy), isSlain ? FADE_MS : 0);
    if (!isSlain) this.loadBossEffect(['ani_transmit_out', 'ani_transmit_out1'], march.CurrPos);
  }

  RMapBossAppearsAni(): void {
    const march = ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);
    if (march) this.loadBossEffect(['ani_transmit_come', 'ani_transmit_come1'], march.CurrPos);
  }

  /** The boss appears rarely, so the UI package with his effects is loaded only when it is needed. */
  private loadBossEffect(names: readonly string[], place: Point): void {
    ResourcesManager.inst.AddPackage(
      ['UIAni'],
      Callback.of(null, () => this.playBossEffect(names, place)),
    );
  }

  private playBossEffect(names: readonly string[], { x, y }: Point): void {
    // The package may finish loading after the map has been closed, and then there is no layer
    // left to add clips to.
    if (this.layer.isDisposed) return;
    for (const name of names) {
      const clip = UiPackage.create('UIAni', name) as UiMovieClip | null;
      if (!clip) continue;
      clip.setPivot(0.5, 0.7, true);
      clip.setScale(2, 2);
      clip.setXY(x, y);
      this.layer.addChild(clip);
      // Plays the clip once from its first to its last frame and then disposes of it; these clips
      // are not pooled.
      clip.setPlaySettings(0, -1, 1, -1, Callback.of(clip, clip.dispose));
    }
  }

  /**
   * Takes a hidden notice of this name or creates one, and puts its bottom centre 60 pixels above
   * the given point. The caller must pass it to hideNotice under the same name when its transition
   * ends.
   */
  private showNotice<K extends 'Com_itemshow' | 'Com_text2'>(name: K, { x, y }: Point): UiComponent<`Resource/${K}`> {
    const notice = this.spare.get(name)?.pop() ?? UiPackage.createComponent(`Resource/${name}`)!;
    notice.setPivot(0.5, 1, true);
    notice.setXY(x, y - 60);
    notice.visible = true;
    this.layer.addChild(notice);
    return notice as UiComponent<`Resource/${K}`>;
  }

  /**
   * Call this once per showing. A notice stored twice would be handed out to two marches at the
   * same time.
   */
  private hideNotice(name: string, notice: UiComponent): void {
    notice.visible = false;
    this.spare.set(name, [...(this.spare.get(name) ?? []), notice]);
  }

  ShowTeamItem(heroUids: string): void {
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    // Items won by other players' marches are left out when the frame lag is too high; the
    // player's own are shown regardless.
    if (!march?.factionKingAchieveItemStr || (!march.IsMy() && SysGameConfig.getFrameLag(5) > 1)) return;
    const items = march.factionKingAchieveItemStr.split(',');
    const notice = this.showNotice('Com_itemshow', march.CurrPos);
    const list = notice.getChild('ilst_item');
    list.setRenderer(this, (index: number, slot: UiComponent) => {
      // In a reused notice, slots whose items flew away earlier are still hidden by ShowTeamItem2.
      slot.visible = true;
      ComSlot.setComSlot(slot, items[index]);
    });
    list.numItems = items.length;
    const show = notice.getTransition('t_win');
    // A reused notice may still carry the hook of the march it served before, which would make
    // that march's items fly again.
    show.clearHooks();
    if (march.IsMy())
      show.setHook(
        'tx',
        Callback.of(this, () => ShowTeamItem2(march, items, list)),
      );
    show.play(Callback.of(this, () => this.hideNotice('Com_itemshow', notice)));
  }

  /** Shows the results of a battle one after the other, as long as the march is in this battle. */
  ShowTeamFloatingText(heroUids: string, kind: number, index = 0): void {
    // A kind other than 0 shows one fixed text and ends there. Kind 0 walks through battleResoult
    // from the given index, skipping results that isResultShown rejects: with three results and
    // the first rejected, it goes on to index 1, and it stops after index 2.
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (march?.status !== MarchStatus.FIGHTS) return;
    if (!kind && !isResultShown(march, index)) {
      if (march.battleResoult.length > index + 1) this.ShowTeamFloatingText(heroUids, kind, index + 1);
      return;
    }
    const notice = this.showNotice('Com_text2', march.CurrPos);
    const { text, flags } = kind ? { text: textOf(kind === 1 ? 802123 : 802124) } : resultOf(march, index);
    notice.getChild('text_battle').text = text;
    notice.setPage('c_icon', flags ? 1 : 0);
    if (flags) {
      const label = notice.getChild('lbl_icon');
      label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_ARRAY_FLAG);
      label.text = TemplateReader.getLanguageById2(802141, TemplateReader.getGameConfig(FLAGS_SETTING));
    }
    notice.getTransition('ani_text').play(
      Callback.of(this, () => {
        // Hidden before the next result is shown, so that the next call can reuse this same
        // notice.
        this.hideNotice('Com_text2', notice);
        const now = ResouMapData.getMarchingDataByUid(heroUids);
        if (!kind && now && now.battleResoult.length > index + 1) this.ShowTeamFloatingText(heroUids, kind, index + 1);
      }),
    );
  }
}

const textOf = (id: Parameters<typeof TemplateReader.getLanguageById>[0]) => TemplateReader.getLanguageById(id);

/**
 * Whether to show a result of the march's battle. Two opponents stand at the same point, so only one of their results
 * is shown: the player's own, otherwise the winner's.
 */
function isResultShown(march: MarchingClass, index: number): boolean {
  // If the player owns one of the two marches, his result is shown even when he lost, and the
  // other is dropped. If he owns both or neither, the one with result 1 is shown. Without a known
  // opponent, or against the boss, nothing stands in for the march, so each result is shown.
  const opponent = ResouMapData.getMarchingDataByUid(march.attackHeroUidStr);
  if (!opponent || opponent.marchingType === MarchKind.BOSS) return true;
  return march.IsMy() === opponent.IsMy() ? march.battleResoult[index] === 1 : march.IsMy();
}

function resultOf(march: MarchingClass, index: number): TextOfFight {
  const isWon = march.battleResoult[index] === 1;
  // The sign of the battle type is ignored here: -3 and 3 give the same text.
  const kind = Math.abs(march.battleType[index]);
  const cell = cellAt(march.CurrPos.x, march.CurrPos.y);
  const taken = () => TemplateReader.getLanguageById2(802115, ResouMapData.getResAreaCodeByXY(cell.x, cell.y));
  // These two kinds come before any look at the outcome, so a won and a lost ambush have the same
  // text.
  if (kind === FightKind.AMBUSH || kind === FightKind.AMBUSHED) return { text: textOf(802137) };
  if (kind === FightKind.NO_FLAG) {
    const flag = TemplateReader.getTemplateById(TemplateReader.ITEM, GameDataConfig.RESOURCE_ID_ARRAY_FLAG);
    return { text: TemplateReader.getLanguageById2(1106122, flag?.name ?? '') };
  }
  // Flags are mentioned just for a plot that was won.
  if (kind === FightKind.PLOT) return isWon ? { text: taken(), flags: true } : { text: textOf(Text.PLOT_NOT_TAKEN) };
  if (kind === FightKind.MONSTER) {
    if (march.aimsData.monsterHunterType) return { text: textOf(isWon ? 802113 : 802117) };
    return { text: textOf(isWon ? 802114 : 802118) };
  }
  // The remaining kinds depend on the opponent. If his march is no longer known, the text is that
  // of a plot, but without the flags.
  const other = ResouMapData.getMarchingDataByUid(march.attackHeroUidStr);
  if (!other) return { text: isWon ? taken() : textOf(Text.PLOT_NOT_TAKEN) };
  if (other.marchingType === MarchKind.ESCORT) return { text: textOf(isWon ? 802121 : 802122) };
  return { text: textOf(isWon ? 802116 : 802120) };
}

/** Lets the won items fly to the button of the window in which the player finds them. */
function ShowTeamItem2(march: MarchingClass, items: readonly string[], list: UiComponent): void {
  const isAuto = !!PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.autoInfo.autoState;
  const hud = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE);
  items.forEach((data, i) => {
    // The id is the second part of an item: "1:10036:5" gives 10036, which stays in the notice.
    const id = Number(data.split(':')[1]);
    if (
      NOT_FLYING_ITEMS.includes(id) ||
      TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type === HUNT_MARK_TYPE
    )
      return;
    // Slot i belongs to item i, because the list was filled from the same array. Items that stay
    // are skipped without shifting this index.
    const dropCom = list.getChildAt(i)!;
    // The flying effect takes the place of the slot, so the slot is hidden to avoid showing the
    // item twice.
    dropCom.visible = false;
    // The target depends on whether the troop group runs in automatic mode; an unknown group
    // counts as not automatic. It is null when the main interface is not there.
    const targetCom = hud?.getBtn(isAuto ? 'btn_add' : 'btn_msg', 'gro_rmap_left') ?? null;
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), { data, dropCom, targetCom, delay: 0 }),
    );
  });
}
