/*
 * Finds the picture that the query string names, sizes the frame to it and mounts its scene there.
 */
import { createApp, type Component } from 'vue'
import '../../src/styles/tokens.css'
import '../../src/styles/widgets.css'
import './sheet.css'
import english from './english.json'
import { pictures } from './pictures'

/** Shows one picture of the table at its size: sheet.html?logo.png */
const scenes = import.meta.glob<Component>('./scenes/*.vue', { import: 'default', eager: true })
/**
 * `slice(1)` drops the "?", so `?logo.png` gives `logo.png`.
 */
const path = decodeURIComponent(location.search.slice(1))
const { scene, size, props, isEnglish } = pictures.find(picture => picture.path === path)!

const frame = document.querySelector<HTMLElement>('#picture')!
frame.style.width = `${size[0]}px`
frame.style.height = `${size[1]}px`
const app = createApp(scenes[`./scenes/${scene}.vue`]!, props)
const words: Record<string, string> = isEnglish ? english : {}
// Set before `mount`, which renders the scene; a text without an entry shows unchanged.
app.config.globalProperties.$t = text => words[text] ?? text
app.mount(frame)
