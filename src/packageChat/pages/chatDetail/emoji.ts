/** What can be put into a message, by group. */
export const EMOJI_GROUP_TABS = [
  { key: 'face', label: '表情', icon: '😊' },
  { key: 'gesture', label: '手势', icon: '👍' },
  { key: 'heart', label: '爱心', icon: '❤️' },
  { key: 'object', label: '物品', icon: '🎁' },
  { key: 'animal', label: '动物', icon: '🐱' },
  { key: 'nature', label: '自然', icon: '🌹' },
  { key: 'food', label: '食物', icon: '🍕' },
  { key: 'activity', label: '活动', icon: '🎮' },
  { key: 'travel', label: '旅行', icon: '🚗' },
  { key: 'symbol', label: '符号', icon: '💯' },
] as const

export type EmojiGroup = (typeof EMOJI_GROUP_TABS)[number]['key']

const LISTS: Readonly<Record<EmojiGroup, string>> = {
  face: '😀 😁 😂 🤣 😃 😄 😅 😆 😉 😊 😋 😎 😍 😘 🥰 😗 😙 😚 ☺️ 🙂 🤗 🤩 🤔 🤨 😐 😑 😶 🙄 😏 😣 😥 😮 🤐 😯 😪 😫 🥱 😴 😌 😛 😜 😝 🤤 😒 😓 😔 😕 🙃 🤑 😲 🙁 😖 😞 😟 😤 😢 😭 😦 😧 😨 😩 🤯 😬 😰 😱 🥵 🥶 😳 🤪 😡 😠 🤬',
  gesture: '👍 👎 👊 ✊ 🤛 🤜 🤞 ✌️ 🤟 🤘 👌 🤏 👈 👉 👆 👇 ☝️ ✋ 🤚 🖖 👋 🤙 💪 🙏 👏 🙌 👐 🤲 🤝 💅 👂 👃 🦵 🦶 👀 👁️ 👅 👄',
  heart: '💋 ❤️ 🧡 💛 💚 💙 💜 🤎 🖤 🤍 💔 ❣️ 💕 💞 💓 💗 💖 💘 💝 💟',
  object: '🎉 🎊 🎈 🎁 🎀 🎂 🎄 🎆 ✨ ⭐ 🌟 ☀️ 🌙 ☁️ 🌈 🔥 💧 🌊',
  animal:
    '🐱 🐶 🐰 🐼 🐨 🐯 🦁 🐮 🐷 🐸 🐵 🙈 🙉 🙊 🐔 🐧 🐦 🐤 🦆 🦅 🦉 🦇 🐺 🐗 🐴 🦄 🐝 🐛 🦋 🐌 🐞 🐜 🕷️ 🦂 🐢 🐍 🦎 🐙 🦑 🦐 🦞 🦀 🐡 🐠 🐟 🐬 🦭 🐳 🐋 🦈',
  nature: '🌹 🌸 🌺 🌻 🌷 🌼 💐 🌱 🌿 🍀 🍁 🍂 🍃 🌵 🌴 🌲 🌳 🌾 🌎 🌏 🗺️',
  food: '🍕 🍔 🍟 🌭 🍿 🍩 🍪 🍰 🍫 🍬 🍭 🍦 ☕ 🍵 🍺 🍻 🥂 🍷',
  activity:
    '🏀 ⚽ ⚾ 🎾 🏐 🏈 🏉 🎱 🏓 🏸 🥅 🏒 🏑 🏏 ⛳ 🏹 🎣 🥊 🥋 ⛸️ 🎿 ⛷️ 🏂 🏋️ 🤸 🏌️ 🏇 🧘 🏄 🏊 🚣 🚴 🏆 🥇 🥈 🥉 🏅 🎖️ 🎫 🎟️ 🎪 🎭 🎨 🎬 🎤 🎧 🎸 🎻 ♟️',
  travel:
    '🏠 🏡 🏢 🏣 🏤 🏥 🏦 🏨 🏩 🏪 🏫 🏬 🏭 🏯 🏰 💒 🗼 🗽 ⛪ 🕌 ⛩️ 🕋 ⛲ ⛺ 🌁 🌃 🏙️ 🌄 🌅 🌆 🌇 🌉 🎠 🎡 🎢 🚂 🚃 🚄 🚅 🚆 🚇 🚌 🚎 🚐 🚑 🚒 🚓 🚕 🚗 🚙 🚚 🚛 🚜 🏎️ 🏍️ 🛵 🚲 🛴 🛣️ 🛤️ ⛽ 🚨 🚥 🚦 🚧 ⚓ ⛵ 🛶 🚤 🛳️ ⛴️ 🛥️ ✈️ 🛫 🛬 🛰️ 🚀 🛸',
  symbol:
    '💯 ❗ ❓ ❕ ‼️ ⁉️ 🔴 🟠 🟡 🟢 🔵 🟣 🟤 ⚫ ⚪ 🔶 🔷 🔴 🟠 🟡 🟢 🔵 🟣 🟤 ⚫ ⚪ 🔸 🔹 🔶 🔷 🔺 🔻 💠 🔘 🔳 🔲 ♾️ ♻️ ⚜️ 🔱 📛 🔰 ⭕ ✅ ☑️ ✔️ ✖️ ❌ ❎ ➰ ➿ ✳️ ✴️ ❇️ ©️ ®️ ™️',
}

export const emojiGroups = (group: EmojiGroup): string[] => LISTS[group].split(' ')
