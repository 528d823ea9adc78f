import { ChangeDetectionStrategy, Component } from '@angular/core';
import { MonCompteProvisoire } from './mon-compte-provisoire';
import { PageProvisoire } from './page-provisoire';

/** Tient la place du profil d'un membre. */
@Component({
  selector: 'w-profil-provisoire',
  imports: [MonCompteProvisoire, PageProvisoire],
  template: `
    <w-page-provisoire titre="Mon profil"><w-mon-compte-provisoire plein /></w-page-provisoire>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfilProvisoire {}
