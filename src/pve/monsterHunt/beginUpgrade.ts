import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { InstanceGWLRLogic } from './InstanceGWLRLogic';

const NO_SUMMON_TEXT = 901046;
const MORE_BY_VIP_TEXT = 901047;

/** Summons a monster to the field map, or the master whom the hunter must beat for the next stage. */
export function beginUpgrade(monster: number): void {
  if (InstanceGWLRLogic.inst.getSummonNum() > 0) InstanceGWLRLogic.summonMonsterReq(monster);
  else if (!SysGameConfig.NOSHOWPAYFLAG) showNoSummonsLeft();
}

/** Says that no summon is left today. If a higher VIP level allows more, leads there. */
function showNoSummonsLeft(): void {
  const vipSummons = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.getcallNum ?? 0;
  const hasMoreAtHigherVip = VipData.getNextVipLv('getcallNum', vipSummons) > 0;
  if (!hasMoreAtHigherVip) {
    const content = TemplateReader.getLanguageById(NO_SUMMON_TEXT);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.NOTICE, content });
    return;
  }
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById(MORE_BY_VIP_TEXT),
    rightBtn: TemplateReader.getLanguageById(Text.LOOK_AT_VIP),
    okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
  });
}
