import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';

const NAME_TEXTS = [702267, 702268, 702269, 702270] as const;

/** Name and picture of an arena stage (league); stages count from 1. */
export const stageName = (stage: number): string => TemplateReader.getLanguageById(NAME_TEXTS[stage - 1]);
export const stagePicture = (stage: number): string => `${ResConfig.UI_ARENAGRADE}${stage}.png`;
