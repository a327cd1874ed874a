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
const FADES = 2000;
/** What never flies into the bag. */
const STAYS = [10036, 160004];
const HUNT_MARK = 16;
const FLAGS = Setting.FLAGS_PER_PLOT;

interface TextOfFight {
  text: string;
  /** The flags that the plot has cost. */
  flags?: boolean;
}

/** What pops up at marches: goods that they have won, and how their fights have ended. */
export class TeamNotices {
  private readonly spare = new Map<string, UiComponent[]>();

  constructor(private readonly layer: UiComponent) {
    GameEventManager.on(GameEventType.RMAP_SHOW_ITEM, this, this.ShowTeamItem);
    GameEventManager.on(GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER, this, this.RMapBossDeadOrDisappear);
    GameEventManager.on(GameEventType.RMAP_BOSS_APPEARS_ANI, this, this.RMapBossAppearsAni);
    GameEventManager.on(GameEventType.RMAP_SHOW_FLOATING_TEXT, this, this.ShowTeamFloatingText);
  }

  end(): void {
    GameEventManager.offAllCaller(this);
  }

  /** It has been slain, or goes as it has come. */
  RMapBossDeadOrDisappear({ bloodVolumeData }: MarchRecord): void {
    const march = ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);
    if (!march?.IsShow) return;
    const health = march.StrToArray(bloodVolumeData);
    const isSlain = health.length > 0 && health.every(([, , left]) => !(Number(left) > 0));
    const figure = new GameAniBase();
    const behavior = isSlain ? BattleConfig.UNIT_BEHAVIOR_DEAD : BattleConfig.UNIT_BEHAVIOR_STAND;
    const looks = directionOf(march.CurrRotation);
    figure.setData(march.heroViewId, looks, behavior, undefined, undefined, undefined, undefined, isSlain);
    figure.scale.set(BOSS_SIZE);
    figure.position.set(march.CurrPos.x, march.CurrPos.y);
    this.layer.node.addChild(figure);
    Tween.to(figure, { alpha: 0.2 }, FADES, undefined, Callback.of(figure, figure.destroy), isSlain ? FADES : 0);
    if (!isSlain) this.flash(['ani_transmit_out', 'ani_transmit_out1'], march.CurrPos);
  }

  RMapBossAppearsAni(): void {
    const march = ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);
    if (march) this.flash(['ani_transmit_come', 'ani_transmit_come1'], march.CurrPos);
  }

  /** The beast comes seldom: its light is fetched when it is needed. */
  private flash(names: readonly string[], place: Point): void {
    ResourcesManager.inst.AddPackage(
      ['UIAni'],
      Callback.of(null, () => this.light(names, place)),
    );
  }

  private light(names: readonly string[], { x, y }: Point): void {
    if (this.layer.isDisposed) return;
    for (const name of names) {
      const clip = UiPackage.create('UIAni', name) as UiMovieClip | null;
      if (!clip) continue;
      clip.setPivot(0.5, 0.7, true);
      clip.setScale(2, 2);
      clip.setXY(x, y);
      this.layer.addChild(clip);
      clip.setPlaySettings(0, -1, 1, -1, Callback.of(clip, clip.dispose));
    }
  }

  private take<K extends 'Com_itemshow' | 'Com_text2'>(name: K, { x, y }: Point): UiComponent<`Resource/${K}`> {
    const notice = this.spare.get(name)?.pop() ?? UiPackage.createComponent(`Resource/${name}`)!;
    notice.setPivot(0.5, 1, true);
    notice.setXY(x, y - 60);
    notice.visible = true;
    this.layer.addChild(notice);
    return notice as UiComponent<`Resource/${K}`>;
  }

  private putAway(name: string, notice: UiComponent): void {
    notice.visible = false;
    this.spare.set(name, [...(this.spare.get(name) ?? []), notice]);
  }

  ShowTeamItem(heroUids: string): void {
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (!march?.factionKingAchieveItemStr || (!march.IsMy() && SysGameConfig.getFrameLag(5) > 1)) return;
    const items = march.factionKingAchieveItemStr.split(',');
    const notice = this.take('Com_itemshow', march.CurrPos);
    const list = notice.getChild('ilst_item');
    list.setRenderer(this, (index: number, slot: UiComponent) => {
      slot.visible = true;
      ComSlot.setComSlot(slot, items[index]);
    });
    list.numItems = items.length;
    const show = notice.getTransition('t_win');
    show.clearHooks();
    if (march.IsMy())
      show.setHook(
        'tx',
        Callback.of(this, () => ShowTeamItem2(march, items, list)),
      );
    show.play(Callback.of(this, () => this.putAway('Com_itemshow', notice)));
  }

  /** One result after the other, as long as the march still fights. */
  ShowTeamFloatingText(heroUids: string, kind: number, index = 0): void {
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (march?.status !== MarchStatus.FIGHTS) return;
    if (!kind && !isTold(march, index)) {
      if (march.battleResoult.length > index + 1) this.ShowTeamFloatingText(heroUids, kind, index + 1);
      return;
    }
    const notice = this.take('Com_text2', march.CurrPos);
    const { text, flags } = kind ? { text: language(kind === 1 ? 802123 : 802124) } : resultOf(march, index);
    notice.getChild('text_battle').text = text;
    notice.setPage('c_icon', flags ? 1 : 0);
    if (flags) {
      const label = notice.getChild('lbl_icon');
      label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_ARRAY_FLAG);
      label.text = TemplateReader.getLanguageById2(802141, TemplateReader.getGameConfig(FLAGS));
    }
    notice.getTransition('ani_text').play(
      Callback.of(this, () => {
        this.putAway('Com_text2', notice);
        const now = ResouMapData.getMarchingDataByUid(heroUids);
        if (!kind && now && now.battleResoult.length > index + 1) this.ShowTeamFloatingText(heroUids, kind, index + 1);
      }),
    );
  }
}

const language = (id: Parameters<typeof TemplateReader.getLanguageById>[0]) => TemplateReader.getLanguageById(id);

/** Two who fight stand in one place: only the player's own result is told there, or that of the winner. */
function isTold(march: MarchingClass, index: number): boolean {
  const other = ResouMapData.getMarchingDataByUid(march.attackHeroUidStr);
  if (!other || other.marchingType === MarchKind.BOSS) return true;
  return march.IsMy() === other.IsMy() ? march.battleResoult[index] === 1 : march.IsMy();
}

function resultOf(march: MarchingClass, index: number): TextOfFight {
  const isWon = march.battleResoult[index] === 1;
  const kind = Math.abs(march.battleType[index]);
  const cell = cellAt(march.CurrPos.x, march.CurrPos.y);
  const taken = () => TemplateReader.getLanguageById2(802115, ResouMapData.getResAreaCodeByXY(cell.x, cell.y));
  if (kind === FightKind.AMBUSH || kind === FightKind.AMBUSHED) return { text: language(802137) };
  if (kind === FightKind.NO_FLAG) {
    const flag = TemplateReader.getTemplateById(TemplateReader.ITEM, GameDataConfig.RESOURCE_ID_ARRAY_FLAG);
    return { text: TemplateReader.getLanguageById2(1106122, flag?.name ?? '') };
  }
  if (kind === FightKind.PLOT) return isWon ? { text: taken(), flags: true } : { text: language(Text.PLOT_NOT_TAKEN) };
  if (kind === FightKind.MONSTER) {
    if (march.aimsData.monsterHunterType) return { text: language(isWon ? 802113 : 802117) };
    return { text: language(isWon ? 802114 : 802118) };
  }
  const other = ResouMapData.getMarchingDataByUid(march.attackHeroUidStr);
  if (!other) return { text: isWon ? taken() : language(Text.PLOT_NOT_TAKEN) };
  if (other.marchingType === MarchKind.ESCORT) return { text: language(isWon ? 802121 : 802122) };
  return { text: language(isWon ? 802116 : 802120) };
}

/** What was won flies to the button behind which the player finds it. */
function ShowTeamItem2(march: MarchingClass, items: readonly string[], list: UiComponent): void {
  const isAuto = !!PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.autoInfo.autoState;
  const hud = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE);
  items.forEach((data, i) => {
    const id = Number(data.split(':')[1]);
    if (STAYS.includes(id) || TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type === HUNT_MARK) return;
    const dropCom = list.getChildAt(i)!;
    dropCom.visible = false;
    const targetCom = hud?.getBtn(isAuto ? 'btn_add' : 'btn_msg', 'gro_rmap_left') ?? null;
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), { data, dropCom, targetCom, delay: 0 }),
    );
  });
}
