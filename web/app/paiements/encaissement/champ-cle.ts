import { Directive } from '@angular/core';

/** Une clé se colle, ne se lit pas, et n'est pas un mot de passe à retenir. */
@Directive({
  selector: 'input[wCle]',
  host: {
    type: 'text',
    autocomplete: 'off',
    autocorrect: 'off',
    autocapitalize: 'none',
    spellcheck: 'false',
    'data-1p-ignore': '',
    'data-bwignore': '',
    'data-lpignore': 'true',
    'data-form-type': 'other',
    style: '-webkit-text-security: disc',
  },
})
export class ChampCle {}
