import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';

const NAMES = [702267, 702268, 702269, 702270] as const;

/** The stages of the arena, from 1 on. */
export const stageName = (stage: number): string => TemplateReader.getLanguageById(NAMES[stage - 1]);
export const stagePicture = (stage: number): string => `${ResConfig.UI_ARENAGRADE}${stage}.png`;
