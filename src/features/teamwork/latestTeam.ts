import { ref } from 'vue'
import { onSessionEnd } from '@/core/sessionLife'

/** What the team is called that the user has built or changed last: where it is offered, it is chosen. */
export const latestTeam = ref('')
onSessionEnd(() => (latestTeam.value = ''))
