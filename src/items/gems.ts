import { TemplateReader } from '../core/TemplateReader';

const KINDS = 100405;

/** The kinds of gems in the order of their sockets. */
export const gemKinds = () => TemplateReader.getGameConfig(KINDS).split(',').map(Number);
/** What a gem becomes, and what making it costs. */
export const gemRow = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.STONECOMBINE, id);
