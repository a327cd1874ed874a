import type { ComPublicData } from '../../core/ComPublicData';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { DescriptionWindow } from '../../ui/widgets/DescriptionWindow';
import { DescriptionWindowData } from '../../ui/widgets/DescriptionWindowData';
import { RMap_LeftUI } from '../hud/RMap_LeftUI';
import { ResouMapData } from '../ResouMapData';

// Small windows that explain the field map to the player.

const MS_UNTIL_HINT = 2000;
const Tech_UP_NUM = [801036, 801037] as const;
const BY_TECHNOLOGY_TEXT = 800235;
const BY_VIP_TEXT = 800234;
const GIVE_UP_PLOTS_TEXT = 9900236;
/** Pictures of `RMapOpen`. */
const PICTURES = [ResConfig.getImg('img_open1'), 'ui://Common/img_bjls'];
const FIRST_PICTURE = 0;
/** Value of `tab` with which the button for help opens `RMapOpen`. */
const HELP_TAB = 1;

/** Hint that explains how to release a dragged march. Shown to players who drag a march for a long time. */
export class RMapDragHint extends QF_Window<'Resource/RMapDragHint'> {
  constructor() {
    super('Resource/RMapDragHint', { autoCenter: false, maskAlpha: 0 });
    this.removeMask();
    this.touchable = false;
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(0.5, 0.5, true);
    this.view?.setXY(stage.width / 2, stage.height * 0.85);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.visible = false;
    timer.once(MS_UNTIL_HINT, this, () => (this.view.visible = true));
    return true;
  }
}

/** Window that explains how to get more teams on the map. */
export class RMapCreateTroop extends QF_Window<'Common/RMapCreateTroop'> {
  private readonly VIP_UP_NUM =
    TemplateReader.getTemplateArray(TemplateReader.VIP).find(({ battleteam }) => battleteam > 0)?.id ?? 0;

  constructor() {
    super('Common/RMapCreateTroop');
    this.view.getChild('list_UnlockPrompt').setRenderer(this, this.showRequirement);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('list_UnlockPrompt').numItems = Tech_UP_NUM.length + (SysGameConfig.NOSHOWPAYFLAG ? 0 : 1);
    return true;
  }

  /** Draws a way to get another team: a technology to research, or in the last row a VIP level. */
  private showRequirement(index: number, row: UiOf<'Common/RMapCreateTroop.list_UnlockPrompt_item'>): void {
    const { VIP_UP_NUM: vipLevelWithTeam } = this;
    // The setting contains the id of a technology. The last row has none.
    const setting = Tech_UP_NUM[index];
    const technology = setting ? numberSetting(setting) : 0;
    const { text, isDone, open } = technology ? technologyNeeded(technology) : vipLevelNeeded(vipLevelWithTeam);
    row.getChild('text_sEffect').text = text;
    row.getChild('text_need').text = isDone ? '(1/1)' : '(0/1)';
    row.setPage('c_lock', !isDone);
    const button = row.getChild('next_btn');
    button.offAll(this);
    button.onClick(this, open);
  }
}

/** A way to get another team. `open` opens the window in which the player can fulfil the requirement. */
interface Requirement {
  text: string;
  isDone: boolean;
  open: () => void;
}

function technologyNeeded(tech: number): Requirement {
  const { name, lv } = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, tech) ?? {};
  const nameAndLevel = `${name} ${TemplateReader.getLanguageById2(Text.LEVEL_SHORT, lv)}`;
  return {
    text: TemplateReader.getLanguageById2(BY_TECHNOLOGY_TEXT, nameAndLevel),
    isDone: ResouMapData.IsTechUnlocked(tech),
    open: () => ResouMapData.JumpTechUnlocked(tech),
  };
}

const vipLevelNeeded = (level: number): Requirement => ({
  text: TemplateReader.getLanguageById2(BY_VIP_TEXT, level),
  isDone: CharData.vipLv >= level,
  open: () => openPanel(PanelManageIdx.RECHARGE_DLG, { lv: level, tab: RechargeTab.VIP }),
});

/** Introduction to the field map. Beginners see it once a day. */
export class RMapOpen extends QF_Window<'Resource/RMapOpen'> {
  constructor() {
    super('Resource/RMapOpen');
    this.setMaskClick(false);
    this.view.getChild('btn_clsoe').onClick(this, this.closeInterfaceAndRestore);
    this.view.getChild('btn_clsoe2').onClick(this, this.closeInterfaceAndRestore);
    this.view.getController('c_type').on('change', this, this.showPicture);
  }

  /** Shows one picture when the player asks for help, and two pictures when the map introduces itself. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const isHelp = record?.tab === HELP_TAB;
    this.view.setPage('c_state', isHelp);
    this.view.getChild('lst_type').numItems = isHelp ? 1 : 2;
    this.view.setPage('c_type', FIRST_PICTURE);
    this.view.getChild('lst_type').selectedIndex = FIRST_PICTURE;
    this.showPicture();
    return true;
  }

  /** Shrinks the window into the help button, so that the player sees where he can open the window again. */
  override closeInterface(): void {
    const help = RMap_LeftUI.inst?.getBtn('playHelp') ?? null;
    if (help) this.playHideAnim2(0, help);
    else super.closeInterface();
  }

  private showPicture(): void {
    this.view.getChild('lod').url = PICTURES[this.view.getController('c_type').selectedIndex];
  }
}

/** Explains how plots are given up. */
export class RMapPlotsHelp extends DescriptionWindow {
  override onDisplay(): boolean {
    return super.onDisplay(Object.assign(new DescriptionWindowData(), { LgID: GIVE_UP_PLOTS_TEXT }));
  }
}
