import { Setting } from '../../core/settings';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { type Point } from '../grid';
import { FloatingText } from '../FloatingText';
import type { MarchingClass } from './MarchingClass';
import { MarchStatus } from '../rules';
import { ResouMapData } from '../ResouMapData';
import { hasResultText, resultOf, textOf, type TextOfFight } from './battleTexts';

// Notices above the marches of a field map. `ShowTeamItem` shows the items that a march has won. `ShowTeamFloatingText`
// shows texts about its battle: that it begins or continues, and then the results of its fights, one after the other.
//
// Both begin with an event of the game. A notice disappears when its animation has ended, and is kept for the next one.

/** Ids of won items that stay in the notice above the march. All other items fly to a button of the main interface. */
const NOT_FLYING_ITEMS = [10036, 160004];
const HUNT_MARK_TYPE = 16;
const FLAGS_SETTING = Setting.FLAGS_PER_PLOT;

const MINUS_TEXT = 802141;
const FIGHT_BEGINS_TEXT = 802123;
const FIGHT_CONTINUES_TEXT = 802124;

/** Shows notices above marches: items that they have won, and results of their battles. */
export class TeamNotices {
  /** Hidden notices that can be used again, by the name of their component. */
  private readonly spare = new Map<string, UiComponent[]>();

  constructor(private readonly layer: UiComponent) {
    GameEventManager.on(GameEventType.RMAP_SHOW_ITEM, this, this.ShowTeamItem);
    GameEventManager.on(GameEventType.RMAP_SHOW_FLOATING_TEXT, this, this.ShowTeamFloatingText);
  }

  /** Shows the items that a march has won. The player's own items then fly to the main interface. */
  ShowTeamItem(heroUids: string): void {
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (!march?.factionKingAchieveItemStr) return;
    const areFramesSlow = SysGameConfig.getFrameLag(5) > 1;
    if (areFramesSlow && !march.IsMy()) return;
    const items = march.factionKingAchieveItemStr.split(',');
    const notice = this.showNotice('Com_itemshow', march.CurrPos);
    const list = notice.getChild('ilst_item');
    list.setRenderer(this, (index: number, slot: UiComponent) => {
      slot.visible = true;
      ComSlot.setComSlot(slot, items[index]);
    });
    list.numItems = items.length;
    const animation = notice.getTransition('t_win');
    // The notice is reused: it may still have the hook for the items of another march.
    animation.clearHooks();
    const flyToInterface = Callback.of(this, () => ShowTeamItem2(march, items, list));
    // The animation calls the hook 'tx' when the items have appeared. Items of other players do not fly.
    if (march.IsMy()) animation.setHook('tx', flyToInterface);
    animation.play(Callback.of(this, () => this.hideNotice('Com_itemshow', notice)));
  }

  /**
   * Shows a text above a fighting march, or the results of its battle one after the other, beginning with number `index`.
   */
  ShowTeamFloatingText(heroUids: string, kind: FloatingText, index = 0): void {
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (march?.status !== MarchStatus.FIGHTS) return;
    if (kind !== FloatingText.RESULT) {
      const text = textOf(kind === FloatingText.FIGHT_BEGINS ? FIGHT_BEGINS_TEXT : FIGHT_CONTINUES_TEXT);
      this.showText(march, { text });
      return;
    }

    // Shows this result, and the next one when this one has disappeared. Some results have no text.
    const showNextResult = () => {
      const results = ResouMapData.getMarchingDataByUid(heroUids)?.battleResoult ?? [];
      if (index + 1 < results.length) this.ShowTeamFloatingText(heroUids, kind, index + 1);
    };
    if (hasResultText(march, index)) this.showText(march, resultOf(march, index), showNextResult);
    else showNextResult();
  }

  /** Shows a text above a march for a moment, and then calls `done`. */
  private showText(march: MarchingClass, { text, showsFlagCost = false }: TextOfFight, done?: () => void): void {
    const notice = this.showNotice('Com_text2', march.CurrPos);
    notice.getChild('text_battle').text = text;
    notice.setPage('c_icon', showsFlagCost);
    if (showsFlagCost) {
      const flagCost = notice.getChild('lbl_icon');
      flagCost.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_ARRAY_FLAG);
      flagCost.text = TemplateReader.getLanguageById2(MINUS_TEXT, TemplateReader.getGameConfig(FLAGS_SETTING));
    }
    notice.getTransition('ani_text').play(
      Callback.of(this, () => {
        this.hideNotice('Com_text2', notice);
        done?.();
      }),
    );
  }

  /** Shows a notice above a march. `name`: its component in the UI package "Resource". */
  private showNotice<K extends 'Com_itemshow' | 'Com_text2'>(name: K, { x, y }: Point): UiComponent<`Resource/${K}`> {
    const notice = this.spare.get(name)?.pop() ?? UiPackage.createComponent(`Resource/${name}`)!;
    notice.setPivot(0.5, 1, true);
    notice.setXY(x, y - 60);
    notice.visible = true;
    this.layer.addChild(notice);
    return notice as UiComponent<`Resource/${K}`>;
  }

  private hideNotice(name: string, notice: UiComponent): void {
    notice.visible = false;
    this.spare.set(name, [...(this.spare.get(name) ?? []), notice]);
  }

  dispose(): void {
    GameEventManager.offAllCaller(this);
  }
}

/**
 * Second part of `ShowTeamItem`: lets the won items fly to the button of the window in which the player finds them, that
 * of the automatic teams or that of his mails.
 */
function ShowTeamItem2(march: MarchingClass, items: readonly string[], list: UiComponent): void {
  const isAutomatic = !!PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.autoInfo.autoState;
  const mainInterface = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE);
  const targetCom = mainInterface?.getBtn(isAutomatic ? 'btn_add' : 'btn_msg', 'gro_rmap_left') ?? null;
  // Each item is "kind:id:amount".
  items.forEach((data, i) => {
    const id = Number(data.split(':')[1]);
    const isHuntMark = TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type === HUNT_MARK_TYPE;
    if (NOT_FLYING_ITEMS.includes(id) || isHuntMark) return;
    const dropCom = list.getChildAt(i)!;
    dropCom.visible = false;
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), { data, dropCom, targetCom, delay: 0 }),
    );
  });
}
