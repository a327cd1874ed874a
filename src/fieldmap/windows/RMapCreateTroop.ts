import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResouMapData } from '../ResouMapData';

// The player can have more teams on the treasure map if he researches certain technologies or reaches a VIP level. This
// window lists these ways, and leads to each of them.

const Tech_UP_NUM = [801036, 801037] as const;
const BY_TECHNOLOGY_TEXT = 800235;
const BY_VIP_TEXT = 800234;

/** Window that explains how to get more teams on the map. */
export class RMapCreateTroop extends QF_Window<'Common/RMapCreateTroop'> {
  private readonly VIP_UP_NUM =
    TemplateReader.getTemplateArray(TemplateReader.VIP).find(({ battleteam }) => battleteam > 0)?.id ?? 0;
  private requirements: Requirement[] = [];

  constructor() {
    super('Common/RMapCreateTroop');
    this.view.getChild('list_UnlockPrompt').setRenderer(this, this.showRequirement);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const technologies = Tech_UP_NUM.map((setting) => technologyNeeded(numberSetting(setting)));
    this.requirements = SysGameConfig.NOSHOWPAYFLAG ? technologies : [...technologies, vipLevelNeeded(this.VIP_UP_NUM)];
    this.view.getChild('list_UnlockPrompt').numItems = this.requirements.length;
    return true;
  }

  /** Draws a way to get another team. The button of the first one that the player has not reached yet is golden. */
  private showRequirement(index: number, row: UiOf<'Common/RMapCreateTroop.list_UnlockPrompt_item'>): void {
    const { text, isDone, isByVip, open } = this.requirements[index];
    row.getChild('text_sEffect').text = text;
    row.getChild('text_need').text = isDone ? '(1/1)' : '(0/1)';
    row.setPage('c_lock', !isDone);
    row.setPage('c_kind', isByVip);
    const button = row.getChild('next_btn');
    button.setPage('c_next', index === this.requirements.findIndex((requirement) => !requirement.isDone));
    button.offAll(this);
    button.onClick(this, open);
  }
}

/** A way to get another team. `open` opens the window in which the player can fulfil the requirement. */
interface Requirement {
  text: string;
  isDone: boolean;
  /** By a VIP level, otherwise by a technology. */
  isByVip: boolean;
  open: () => void;
}

function technologyNeeded(tech: number): Requirement {
  const { name, lv } = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, tech) ?? {};
  const nameAndLevel = `${name} ${TemplateReader.getLanguageById2(Text.LEVEL_SHORT, lv)}`;
  return {
    text: TemplateReader.getLanguageById2(BY_TECHNOLOGY_TEXT, nameAndLevel),
    isDone: ResouMapData.IsTechUnlocked(tech),
    isByVip: false,
    open: () => ResouMapData.JumpTechUnlocked(tech),
  };
}

const vipLevelNeeded = (level: number): Requirement => ({
  text: TemplateReader.getLanguageById2(BY_VIP_TEXT, level),
  isDone: CharData.vipLv >= level,
  isByVip: true,
  open: () => openPanel(PanelManageIdx.RECHARGE_DLG, { lv: level, tab: RechargeTab.VIP }),
});
