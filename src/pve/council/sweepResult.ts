import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { FBInteriorID } from './interiorRules';

const CRITICAL_TEXT = 919007;

/**
 * Entry of the result window for a swept mode: its name, its rewards and a note such as "Critical ×2" if the rewards
 * were multiplied by luck. Only the endless trial has several parts, each with its own name and factor;
 * `endlessRequest` is the text of the request for it.
 */
export function sweepResult(id: number, rewardStr: string, factorsOfParts: readonly number[], endlessRequest: string) {
  const modeName = TemplateReader.getTemplateById(TemplateReader.FB_INTERIOR, id)?.name ?? '';
  const parts = sweptParts(id, modeName, endlessRequest);
  const notes = parts.map(({ part }) => criticalNote(factorsOfParts[part]));
  return {
    idx: 0,
    rewardStr,
    tisp: parts.map(({ name }) => name).join('\n'),
    topRightPrompt: notes.join('\n'),
  };
}

/**
 * The parts of the endless trial that a request has swept. Other modes are a single part with their own name.
 */
function sweptParts(id: number, modeName: string, request: string): { part: number; name: string }[] {
  const wholeMode = [{ part: 0, name: modeName }];
  if (id !== FBInteriorID.SSMJ) return wholeMode;
  const sweepsOfParts = request.split('_').map(Number);
  const endlessParts = [FunctionManageIdx.INSTANCE_WJSL, FunctionManageIdx.INSTANCE_WJELITE].flatMap((modeId, part) =>
    sweepsOfParts[part] > 0 ? [{ part, name: FunctionManage.inst.getMixFunctionTm(modeId)?.name ?? '' }] : [],
  );
  // There are no parts here if a later request has been sent before the reply arrived.
  return endlessParts.length ? endlessParts : wholeMode;
}

const criticalNote = (factor: number): string =>
  factor > 0 ? TemplateReader.getLanguageById2(CRITICAL_TEXT, factor) : '';
