/*
 * Chooses between an empty note and three texts. The player's VIP row is checked first, and the
 * level steps of the setting matter only if that row does not already allow everything.
 */
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { batchSteps } from './expeditionRules';
import { InstanceYXYZLogic } from './InstanceYXYZLogic';

const SWEEP_ALL_TEXT = 908009;
const BY_VIP_TEXT = 907035;
const BY_VIP_OR_LEVEL_TEXT = 906018;

/**
 * Says how the player can sweep more stages (pass them without a battle). For example, VIP level 5 allows all of them,
 * and player level 60 allows six.
 */
export function batchNote(): string {
  if (SysGameConfig.NOSHOWPAYFLAG) return '';
  const vipRows = TemplateReader.getTemplateArray(TemplateReader.VIP);
  const sweepsAll = !!vipRows.find(({ id }) => id === CharData.vipLv)?.yzBatch;
  if (sweepsAll) return TemplateReader.getLanguageById(SWEEP_ALL_TEXT);

  const neededVipLevel = vipRows.find(({ yzBatch }) => yzBatch > 0)?.id ?? 0;
  const { batchLimit: stagesNow } = InstanceYXYZLogic.data;
  const steps = batchSteps(TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS));
  // Takes the first match in the order of the setting, so the levels there must ascend for this to
  // be the nearest step. With "40,3|60,6", level 50 and a present limit of 3, it is the step 60,6,
  // and as 6 > 3 the note mentions levels too.
  const nextStep = steps.find(({ level }) => level > CharData.lv);
  const canLevelsHelp = !!nextStep && steps.some(({ stages }) => stages > stagesNow);
  return canLevelsHelp
    ? TemplateReader.getLanguageById2(BY_VIP_OR_LEVEL_TEXT, neededVipLevel, nextStep.level, nextStep.stages)
    : TemplateReader.getLanguageById2(BY_VIP_TEXT, neededVipLevel);
}
