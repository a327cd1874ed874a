import { readFileSync } from 'node:fs';
import { fontLicences } from './content/fonts';

/**
 * Credits and licences of pictures and fonts, which every copy must contain. The bundler lists only those of scripts.
 */
export function contentLicences(): string {
  const credits = readFileSync('content/gua/gua_.txt', 'utf8').split(/^(?=Credits$)/m)[1];
  if (!credits) throw new Error('content/gua/gua_.txt must have a section "Credits", which the licences require.');
  return ['', `# ${credits.trim()}`, ...fontLicences(), ''].join('\n\n');
}
